/*
 * Puts the workflow service together from its groups of routes and one Runtime that they share.
 * The groups in familyRoutes are built once for each family, the definition routes once for the
 * service, and the debugger routes for processes alone. Starting and stopping the service is
 * passed on to the same Runtime.
 */
import type { ServiceFactory } from "#sandbox/kernel";
import { families, processFamily } from "#sandbox/services/workflow-records";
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

/** The routes that processes and cases both have. */
const familyRoutes = [
  modelRoutes,
  modelServiceRoutes,
  instanceRoutes,
  variableRoutes,
  commentRoutes,
  taskRoutes,
  executionRoutes,
  jobRoutes,
];

/** The models of processes and cases, and their running instances. */
export const workflow: ServiceFactory = (store, tokens, address) => {
  // Made inside the factory, so that each service built has a runtime for its own store and
  // address.
  const runtime = new Runtime({ store, tokens, address });
  return {
    name: "workflow",
    routes: [
      ...families.flatMap((family) => familyRoutes.flatMap((routes) => routes({ runtime, store, family }))),
      ...definitionRoutes(runtime, store),
      ...debuggerRoutes({ runtime, store, family: processFamily }),
    ],
    // Called on the runtime rather than handed over bare, so that `this` stays right.
    start: () => runtime.resume(),
    stop: () => runtime.stop(),
  };
};
