export { workflow } from "./service.ts";
