import { styled } from "@mui/material";
import type { ComponentType } from "react";
import { create } from "zustand";
import { ReportingItemPicker } from "./item-picker.tsx";
import type { ReportingItem } from "./requests.ts";

export type ViewerCatalog = "reports" | "dashboards";

/** What each viewer shows. It stays while other screens are open. */
const useShown = create<Partial<Record<ViewerCatalog, ReportingItem>>>(() => ({}));

export const showItem = (catalog: ViewerCatalog, item: ReportingItem | undefined): void =>
  useShown.setState({ [catalog]: item });

export interface OpenedProps {
  item: ReportingItem;
  onClose(): void;
}

/** A bar, and below it the part of class "content" that scrolls. */
export const ViewerFrame = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  "& > .content": {
    flex: 1,
    padding: 16,
    borderTop: `1px solid ${theme.vars.palette.line}`,
  },
  "& .hint": { margin: 0, color: theme.vars.palette.soft },
}));

/** A catalog, or in its place the item that was picked from it. */
export function CatalogViewer({
  catalog,
  Opened,
}: {
  catalog: ViewerCatalog;
  Opened: ComponentType<OpenedProps>;
}) {
  const item = useShown((shown) => shown[catalog]);
  return item ? (
    <Opened key={item.path} item={item} onClose={() => showItem(catalog, undefined)} />
  ) : (
    <ReportingItemPicker selectType={catalog} outSelected={(picked) => showItem(catalog, picked)} />
  );
}
