import { expect, test, vi } from "vitest";
import { useNotification } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { runOrganisationRequest } from "./organisation-request.ts";

test("the callback form replaces by patterns, and logs a fault in its caller", async () => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  answerCalls(() => ({ id: 7 }));
  const call = { method: "get", url: "https://platform.example/organizations", headers: {} } as const;
  const shown = () => useNotification.getState().current?.text;
  await runOrganisationRequest(call, undefined, "Opened [a] and [b]", [{ name: "\\[.\\]", node: "id" }]);
  expect(shown()).toBe("Opened 7 and 7");
  const fault = new Error("no such column");
  await runOrganisationRequest(call, () => {
    throw fault;
  });
  expect(shown()).toBe("POSTPROCESSING ERROR: no such column");
  expect(logged).toHaveBeenCalledWith("Res processing error", fault);
});
