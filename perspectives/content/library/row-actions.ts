import type { ContentObject } from "#content/objects";
import type { LibraryConfig } from "#shell/config";
import { useAppContext } from "#shell/context";
import type { RowAction } from "#shell/widgets";
import type { ObjectAction } from "../actions/index.ts";
import { objectActions } from "../object-actions.ts";
import { customActions } from "./custom-actions.tsx";

/** The action behind each entry that the configuration may put into the rows' menu. */
const menuEntries: Record<string, string> = {
  risk: "vigilor",
  quarrow: "quarrow",
  capture: "ocrDocument",
  barcode: "barCode",
  signature: "signature",
  transform: "transformDocument",
  automation: "automation",
  newtrait: "newTrait",
  history: "viewHistory",
  addevent: "addHistory",
};

const configurable = new Set(Object.values(menuEntries));

/** Destructive actions come last. */
const destructive = new Set(["unlinkObject", "recycleObject", "deleteObject"]);

const isRowAction = (action: ObjectAction): action is ObjectAction & RowAction<ContentObject> =>
  action.place !== "details";

/** The actions of a row: those in the strip with the configured buttons, then the menu as it is configured. */
export function configuredRowActions(
  actions: readonly ObjectAction[],
  { context_menu, custom_actions }: Pick<LibraryConfig, "context_menu" | "custom_actions">,
): RowAction<ContentObject>[] {
  const ofRows = actions.filter(isRowAction);
  const menu: RowAction<ContentObject>[] = [];
  let divider = true;
  for (const entry of context_menu) {
    const action = ofRows.find(({ id }) => id === menuEntries[entry]);
    if (action) menu.push({ ...action, divider });
    if (action || entry.startsWith("divider")) divider = !action;
  }
  const fixed = ofRows.filter(({ id }) => !configurable.has(id));
  const endsWithDivider = custom_actions.at(-1)?.divider === true;
  return [
    ...fixed.filter(({ id }) => !destructive.has(id)),
    ...customActions(custom_actions),
    ...fixed
      .filter(({ id }) => destructive.has(id))
      .map((action, index) => (endsWithDivider && index === 0 ? { ...action, divider: true } : action)),
    ...menu,
  ];
}

/** What the rows of a list of objects offer. */
export function useRowActions(): RowAction<ContentObject>[] {
  const config = useAppContext((appCtx) => appCtx.config.library);
  return configuredRowActions(objectActions, config);
}
