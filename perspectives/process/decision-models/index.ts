export { openDecisionTab } from "./decision-kind.ts";
export { createDecisionTable } from "./decision-requests.ts";
