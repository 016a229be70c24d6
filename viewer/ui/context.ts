import { createContext, useContext } from "react";
import { useStore } from "zustand";
import type { ViewerState, ViewerStore } from "#viewer/store";
import type { MessageFormatter } from "#viewer/texts";

export const StoreContext = createContext<ViewerStore | null>(null);

export function useViewerStore(): ViewerStore {
  const store = useContext(StoreContext);
  if (!store) throw new Error("The viewer's components need a store");
  return store;
}

/** The selector must give the same value for the same state; wrap it in `useShallow` if it builds one. */
export const useSelector = <Value>(select: (state: ViewerState) => Value): Value =>
  useStore(useViewerStore(), select);

export const useDispatch = (): ViewerStore["dispatch"] => useViewerStore().dispatch;

export const useIntl = (): MessageFormatter => useViewerStore().intl;
