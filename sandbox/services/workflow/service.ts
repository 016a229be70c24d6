import type { ServiceFactory } from "#sandbox/kernel";
import { commentRoutes } from "./routes/comments.ts";
import { definitionRoutes } from "./routes/definitions.ts";
import { debuggerRoutes, executionRoutes } from "./routes/executions.ts";
import { instanceRoutes } from "./routes/instances.ts";
import { jobRoutes } from "./routes/jobs.ts";
import { modelServiceRoutes } from "./routes/model-services.ts";
import { modelRoutes } from "./routes/models.ts";
import { taskRoutes } from "./routes/tasks.ts";
import { variableRoutes } from "./routes/variables.ts";
import { Runtime } from "./runtime/runtime.ts";

/** Workflow models and their running instances. */
export const workflow: ServiceFactory = (store, tokens, address) => {
  const runtime = new Runtime({ store, tokens, address });
  return {
    name: "workflow",
    routes: [
      ...modelRoutes(runtime),
      ...modelServiceRoutes(),
      ...instanceRoutes(runtime, store),
      ...variableRoutes(runtime),
      ...commentRoutes(runtime, store),
      ...taskRoutes(runtime, store),
      ...executionRoutes(runtime),
      ...jobRoutes(runtime),
      ...definitionRoutes(runtime, store),
      ...debuggerRoutes(runtime),
    ],
    start: () => runtime.resume(),
    stop: () => runtime.stop(),
  };
};
