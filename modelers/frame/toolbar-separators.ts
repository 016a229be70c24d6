/*
 * Defines where the toolbar's separators stand and which tools keep them visible, in one list for
 * workflows and one for cases. Each entry names the tool it follows and, separately, the tools it
 * depends on, so a separator can outlast the button before it.
 */
import type { ModelerConfig } from "./modeler-config.ts";

/**
 * Toolbar entries refer to a group by this exact text, so a changed spelling has to change there
 * too.
 */
export type SeparatorGroup =
  | "editSeparator"
  | "rollbakSeparator"
  | "zoomSeparator"
  | "bendpointSeparator"
  | "alignmentSeparator"
  | "exportImportSeparator"
  | "helpSeparator";

/** A group of toolbar buttons. Its separators show while one of its tools does. Tools are named by command id. */
export interface Separator {
  readonly group: SeparatorGroup;
  /** The tool that the built-in separator follows. */
  readonly after: string;
  readonly tools: readonly string[];
  /** Tools that count only if all these flags are set. */
  readonly requires?: Readonly<Record<string, readonly (keyof ModelerConfig)[]>>;
}

const common: Separator[] = [
  { group: "editSeparator", after: "deleteItem", tools: ["cut", "copy", "paste", "deleteItem"] },
  { group: "rollbakSeparator", after: "redo", tools: ["undo", "redo"] },
];

const bendPoints = ["addBendPoint", "removeBendPoint"];
/**
 * The two align tools keep their separator visible only with all four flags set. `validate` or
 * `exportModel` does so alone.
 */
const lastGroupFlags = ["showImport", "showExport", "showHelp", "showValidation"] as const;

/**
 * `importProcess` is in no list here, so showing it alone brings no line before it.
 */
export const workflowSeparators: readonly Separator[] = [
  ...common,
  {
    group: "zoomSeparator",
    after: "sameSize",
    tools: ["sameSize", "zoomFit"],
    requires: { zoomFit: ["showValidation"] },
  },
  { group: "bendpointSeparator", after: "zoomFit", tools: bendPoints },
  {
    group: "alignmentSeparator",
    after: "removeBendPoint",
    tools: ["alignVertical", "alignHorizontal", "validate", "exportModel"],
    requires: { alignVertical: lastGroupFlags, alignHorizontal: lastGroupFlags },
  },
];

const exchange = ["validate", "exportModel", "importProcess"];

/**
 * With `sameSize` hidden, the alignment line still follows `alignHorizontal` as long as another
 * tool of its list is visible.
 */
export const caseSeparators: readonly Separator[] = [
  ...common,
  {
    group: "alignmentSeparator",
    after: "sameSize",
    tools: ["alignVertical", "alignHorizontal", "sameSize", ...exchange],
  },
  { group: "zoomSeparator", after: "zoomFit", tools: ["zoomIn", "zoomOut", "zoomActual", "zoomFit"] },
  { group: "bendpointSeparator", after: "removeBendPoint", tools: bendPoints },
  { group: "exportImportSeparator", after: "importProcess", tools: exchange },
  { group: "helpSeparator", after: "help", tools: ["help"] },
];
