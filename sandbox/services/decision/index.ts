import type { ServiceFactory } from "#sandbox/kernel";
import { answerList } from "#sandbox/services/lists";

/** The list of decision models. None can be stored here, so it is empty. */
export const decision: ServiceFactory = () => ({
  name: "decision",
  routes: [
    {
      method: "GET",
      path: "/decision/v1/runtime/decision-models",
      answer: (call) => answerList(call, [], { key: "decision-models" }),
    },
  ],
});
