export { engineScript, reporting } from "./service.ts";
