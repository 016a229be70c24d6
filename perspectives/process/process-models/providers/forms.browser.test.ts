import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { loadForms } from "./forms.ts";

test("tasks show the published version of a form on which somebody works, and else its draft", async () => {
  updateAppContext({ baseUrl: "https://one.example", token: "t", useProxy: false });
  const form = (id: string, versionId: string) => ({ id, versionId, name: id, namespace: "claims" });
  answerCalls(({ url: { searchParams } }) => ({
    definitions:
      searchParams.get("status") === "PUBLISHED"
        ? [form("payout", "v1")]
        : [form("payout", "v2"), form("feedback", "v1")],
  }));
  const forms = await loadForms("claims");
  expect(forms).toMatchObject([{ id: "payout|v1" }, { id: "feedback|v1" }]);
});
