/*
 * Gives hosts and React the case modeler's types without running its code, which loads when
 * `defineCaseModeler` is called and registers the tag.
 */
import type { ModelerProps } from "#modelers/frame";
import type { CaseModelerElement } from "./element.ts";

export type { ModelRepository } from "#modelers/frame";
export type { CaseModelerElement };

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "case-modeler": ModelerProps<CaseModelerElement>;
    }
  }
}

/** Loads the element's code and registers its tag. */
export const defineCaseModeler = async (): Promise<void> => {
  await import("./define.ts");
};
