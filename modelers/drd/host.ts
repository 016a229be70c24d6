import type { DrdModelerConfig, Provider } from "./configuration.ts";
import type { DrdEdge, DrdJson, DrdNode } from "./model/drd-json.ts";

/** What a host page sets on the element. All is read when the canvas mounts; see the window event `render`. */
export interface DrdHost extends EventTarget {
  /** Replaced by a new object after each edit. Null stands for the default model. */
  drdModel?: DrdJson | null | undefined;
  configuration?: DrdModelerConfig | null | undefined;
  registerNameSpaceProvider?: Provider | undefined;
  registerDecisionTableProvider?: Provider | undefined;
}

/** The detail of the `change` event. When it arrives, `drdModel` already holds the change. */
export type DrdChange =
  | { readonly change: "nodes"; readonly value: readonly DrdNode[] }
  | { readonly change: "edges"; readonly value: readonly DrdEdge[] }
  | { readonly change: "elements"; readonly value: DrdNode | DrdEdge }
  | { readonly change: "node label update" | "modeler properties" | "namespace"; readonly value: string };
