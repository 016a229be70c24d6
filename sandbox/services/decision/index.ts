export { DecisionModels } from "./models.ts";
export { decision } from "./service.ts";
