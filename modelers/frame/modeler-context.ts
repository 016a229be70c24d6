/*
 * Hands the enclosing modeler to React components through a context and lets them subscribe to its
 * store. The other hooks build on `useModeler`, so they throw outside a provider as well.
 */
import { createContext, useContext } from "react";
import { useStore } from "zustand";
import type { Editor } from "#diagram/editor";
import type { Modeler, ModelerState } from "./modeler.ts";
import type { EditorVariant } from "./panel/editor-variant.ts";

export const ModelerContext = createContext<Modeler | undefined>(undefined);

/** The enclosing modeler. */
export function useModeler(): Modeler {
  const modeler = useContext(ModelerContext);
  if (!modeler) throw new Error("useModeler needs a ModelerContext.");
  return modeler;
}

export const useEditorVariant = (): EditorVariant => useModeler().kind.editorVariant;

export function useModelerState<Value>(read: (state: ModelerState) => Value): Value {
  return useStore(useModeler().state, read);
}

/** The current editor. Re-renders the component after each change of the diagram or the selection. */
export function useEditor(): Editor | undefined {
  // The value is dropped on purpose: subscribing to it causes the re-render when the editor stays
  // the same object.
  useModelerState(({ revision }) => revision);
  return useModelerState(({ editor }) => editor);
}
