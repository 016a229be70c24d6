import { openScope } from "../execution/scopes.ts";
import type { Behavior } from "./behavior.ts";

/** Its steps run inside it. When the last path has ended, it goes on. */
export const subProcess: Behavior = {
  enter: ({ run, execution }) => openScope(run, execution),
};
