/*
 * Runs uploads against canned network replies and counts the DELETE requests to see when stored
 * files are removed.
 */
import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { keepAttachments, openForm, uploadAttachment } from "./attachments.ts";

test("with the last form go the files that no submitted data names", async () => {
  updateAppContext({ baseUrl: "https://a.example", cssUrl: "https://a.example/css", useProxy: false });
  const sent = answerCalls(({ line, body }) => {
    if (line.startsWith("POST /css")) return Response.json({ id: "content" }, { status: 201 });
    if (line.startsWith("POST"))
      return Response.json(
        { ...(body as object), category: "file", type: "cms_file", id: "x" },
        { status: 201 },
      );
    return line.startsWith("DELETE") ? 204 : { _embedded: { collection: [] } };
  });
  const deleted = () => sent.filter(({ line }) => line.startsWith("DELETE")).length;
  const upload = (attachmentId: string) =>
    uploadAttachment(new File(["x"], "a.txt"), { attachmentId, signal: new AbortController().signal });
  const [closeOne, closeOther] = [openForm(), openForm()];
  await Promise.all(["a1", "a2"].map(upload));
  // Takes a1 off the unused list, since its id occurs in the data, which leaves a2 as the one file
  // to delete.
  keepAttachments({ receipts: [{ attachmentId: "a1", name: "a.txt" }] });
  closeOne();
  // The count of open forms has gone from 2 to 1, so nothing may be deleted yet.
  expect(deleted()).toBe(0);
  closeOther();
  // Closing doesn't wait for its deletions, hence the polling.
  await expect.poll(deleted).toBe(1);
  // Its upload ends after the form has closed.
  await upload("a3");
  // With no form open, the upload itself triggers the deletion: 1 + 1 = 2.
  await expect.poll(deleted).toBe(2);
});
