export { arrowSteps, listStep } from "./arrows.ts";
export { keysOf } from "./keys.ts";
