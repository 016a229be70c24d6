export { Models } from "./models.ts";
export { workflow } from "./service.ts";
