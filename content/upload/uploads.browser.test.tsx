import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { TransferTray } from "#content/transfers";
import { useNotification } from "#shell/context";
import { render } from "#shell/widgets/testing";
import { startUploads } from "./uploads.ts";

test("files that go back to the form aren't reported as created", async () => {
  const files = ["Plan.pdf", "Refused.pdf", "Later.pdf"].map((name) => new File(["%PDF"], name));
  const stored = new Map(files.map((file, id) => [file, { blob_id: `${id}`, source: "FILE_ID" as const }]));
  const correct = vi.fn();
  render(<TransferTray />);
  startUploads({
    files,
    stored,
    create: async ({ name }) => name !== "Refused.pdf",
    successText: (created) => created.map(({ name }) => name).join(),
    correct,
  });
  await page.getByRole("button", { name: "Try again" }).first().click();
  expect(correct).toHaveBeenCalledExactlyOnceWith(new Map([...stored].slice(1, 2)));
  await expect.poll(() => useNotification.getState().current?.text).toBe("Plan.pdf,Later.pdf");
});
