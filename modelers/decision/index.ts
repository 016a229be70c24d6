/*
 * Gives host pages the modeler's public types and its default model, and loads the element itself
 * on request.
 */
import type { DetailedHTMLProps, HTMLAttributes } from "react";
import type { DecisionModelerElement } from "./element.ts";

export type { DecisionChange } from "./changes.ts";
export type { DecisionModelerConfig } from "./configuration.ts";
export {
  type ColumnRecord,
  type DecisionTableJson,
  getDefaultDecisionModel,
  type RuleRecord,
} from "./model/decision-table-json.ts";
export type { NamespaceEntry, NamespaceProvider } from "./properties-bar/namespaces.ts";
export type { DecisionModelerElement };

type Props = DetailedHTMLProps<HTMLAttributes<DecisionModelerElement>, DecisionModelerElement>;

/**
 * Lets JSX accept the tag with typed attributes and properties.
 */
declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "decision-modeler": Props;
    }
  }
}

/** Loads the element's code and registers its tag. */
export const defineDecisionModeler = async (): Promise<void> => {
  // Imported on demand, so the element isn't registered before this call; repeated calls reuse the
  // loaded module.
  await import("./define.ts");
};
