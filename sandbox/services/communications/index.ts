export { designDomain, type Resource, resourcesIn } from "./resources.ts";
export { communications } from "./service.ts";
