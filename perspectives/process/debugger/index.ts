import { lazy } from "react";

export { sweepLeftovers } from "./leftovers.ts";

export const WorkflowDebugger = lazy(() => import("./panel/workflow-debugger.tsx"));
