export { arrowSteps, inlineKey, listStep } from "./arrows.ts";
export { characterOf, keysOf } from "./keys.ts";
