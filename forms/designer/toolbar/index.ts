export { Toolbar } from "./toolbar.ts";
