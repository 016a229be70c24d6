import type { DetailedHTMLProps, HTMLAttributes } from "react";
import type { DrdModelerElement } from "./element.ts";

export type { DrdModelerConfig, Provider, ProviderEntry } from "./configuration.ts";
export { DefaultDrdModel } from "./default-drd-model.ts";
export type { DrdChange } from "./host.ts";
export { type DrdEdge, type DrdJson, type DrdNode, drdModelJson, isDrdJson } from "./model/drd-json.ts";
export type { DrdModelerElement };

type Props = DetailedHTMLProps<HTMLAttributes<DrdModelerElement>, DrdModelerElement>;

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "drd-modeler": Props;
    }
  }
}

/**
 * Loads the element's code and registers its tag. The element reads `drdModel`, `configuration` and the providers
 * in the task after it is connected. For another model, make a new element or turn `render` off and on.
 */
export const defineDrdModeler = async (): Promise<void> => (await import("./element.ts")).registerElement();
