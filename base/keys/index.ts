export { arrowSteps, inlineKey, listStep } from "./arrows.ts";
export { ignoreComposingKeys, isComposingKey } from "./composing.ts";
export { characterOf, keysOf } from "./keys.ts";
export { isDeletion, isMac, keysText, modKey } from "./system-keys.ts";
