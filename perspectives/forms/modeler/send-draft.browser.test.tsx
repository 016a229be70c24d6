import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
// Loaded with the test file: on demand, a busy machine would spend the time limit of a test on it.
import "#forms/client";
import { isRecord } from "#base/json";
import { callForms } from "#content/forms";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { sendDraft } from "./send-draft.tsx";

const button = (name: string) => page.getByRole("button", { name, exact: true });

test("a form that somebody else has saved or deleted meanwhile is replaced only with the user's consent", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  updateAppContext({ baseUrl: "https://forms.example", token: "" });
  const timeOf = (version: number) => new Date(Date.UTC(2025, 0, version, 12)).toISOString();
  let version = 0;
  let stored: Record<string, unknown> = {};
  const store = (change: object, updatedBy: string) => {
    version += 1;
    stored = { ...stored, ...change, id: "f", versionId: "v", updatedBy, updateTime: timeOf(version) };
  };
  answerCalls(({ line, headers, body }) => {
    if (line.startsWith("GET")) return stored;
    if (line.startsWith("PATCH") && headers["If-Unmodified-Since"] !== timeOf(version))
      return Response.json({ message: "Changed since" }, { status: 412 });
    store(isRecord(body) ? body : {}, "m.keller");
    return stored;
  });
  render(<OpenDialog />);
  const schema = { $id: "root", type: "object", properties: { amount: { type: "number" } }, required: [] };
  const form = { namespace: "claims", name: "payout", displayName: "Mine", description: "" };
  const created = await callForms("createForm", { ...form, schema: { defaultLocale: "en", schema } });
  const localReference = created.ok ? created.data : created.reason;
  expect(await sendDraft("saveForm", localReference)).toBe(true);
  store({ displayName: "Theirs" }, "a.okafor");

  const saved = sendDraft("saveForm", localReference);
  await expect.element(page.getByRole("dialog")).toHaveTextContent("a.okafor saved this form on Jan 2, 2025");
  await button("Cancel").click();
  expect(await saved).toBe(false);
  expect(stored.displayName).toBe("Theirs");

  const published = sendDraft("publishForm", localReference);
  await button("Replace").click();
  expect(await published).toBe(true);
  expect(stored).toMatchObject({ displayName: "Mine", status: "PUBLISHED" });

  stored = { definitions: [] };
  version += 1;
  const again = sendDraft("saveForm", localReference);
  await expect.element(page.getByRole("dialog")).toHaveTextContent("It was deleted after you opened it.");
  await button("Save").click();
  expect(await again).toBe(true);
  expect(stored).toMatchObject({ displayName: "Mine", status: "DRAFT" });
});
