import { onDemand } from "#shell/widgets";

export { sweepLeftovers } from "./leftovers.ts";

export const WorkflowDebugger = onDemand(() => import("./panel/workflow-debugger.tsx"));
