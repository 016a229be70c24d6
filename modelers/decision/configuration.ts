import type { DmnServiceConfig } from "#modelers/kit";
import { type HitPolicy, hitPolicies } from "./model/hit-policies.ts";

/** A missing switch leaves its feature shown; see `isShown`. */
type Switch = boolean | number | string | null;
type Switches<Name extends string> = { readonly [Key in Name]?: Switch };

export type ToolbarOptions = Switches<
  "showValidate" | "showExport" | "showImport" | "showHelp" | "showUndo" | "showRedo"
> & { readonly helpDocumentUrl?: string };

export interface ExpressionPopoverConfig {
  /** A selector for the element that takes the popup's window. Default: "body". */
  readonly container?: string | null;
  /** Names such as "bottom-left", tried in order. */
  readonly placement?: string | readonly string[];
  /** Keeps the popup's keys from the grid. They never reach it, with or without this. */
  readonly handlePopoverCtrl?: boolean;
}

export interface DecisionModelerConfig extends DmnServiceConfig {
  /** The banner shows only if this is true or 1. */
  readonly showBanner?: Switch;
  readonly toolbar?: Switch | ToolbarOptions;
  /** `showDescriptionAsInput` and `showNamespaceAsDropdown` are off unless they are set. */
  readonly modelProperties?: Switches<
    | "showName"
    | "showKey"
    | "showCategory"
    | "showDescriptionAsInput"
    | "showDescriptionAsTextArea"
    | "showNamespace"
    | "showHitPolicy"
    | "showNamespaceAsDropdown"
  >;
  readonly hitPolicies?: Switches<HitPolicy["flag"]>;
  readonly actionMenu?: Switches<"showAddRule" | "showAddInput" | "showAddOutput">;
  readonly columnMenu?: Switches<"showEdit" | "showMoveLeft" | "showMoveRight" | "showRemoveCriteria">;
  readonly rowMenu?: Switches<"showAddNewRule" | "showMoveUp" | "showMoveDown" | "showDeleteRule">;
  readonly expressionPopoverConfig?: ExpressionPopoverConfig;
}

/** The layout of an element that starts without a configuration and without a model. All else is on by default. */
export const startupConfiguration: DecisionModelerConfig = { showBanner: true };

/** False, 0 and a text that reads as zero hide a feature. Null and the text "false" don't. */
export const isShown = (value: Switch | object | undefined): boolean => value === null || Number(value) !== 0;

export const offeredHitPolicies = (configuration: DecisionModelerConfig): HitPolicy[] =>
  hitPolicies.filter(({ flag }) => isShown(configuration.hitPolicies?.[flag]));
