export { createDecisionTable } from "./decision-requests.ts";
export { openDecisionTab } from "./open-decision.ts";
