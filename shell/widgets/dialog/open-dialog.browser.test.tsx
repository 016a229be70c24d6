import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { onDemandDialog } from "../load/on-demand.tsx";
import { render } from "../testing/render.tsx";
import { askToConfirm } from "./ask-to-confirm.tsx";
import { DialogFrame } from "./dialog-frame.tsx";
import { OpenDialog, openDialog } from "./open-dialog.tsx";

test("a question lies over the dialog that asks it, also when that dialog's code loads later", async () => {
  let codeLoaded = () => {};
  const code = new Promise<void>((resolve) => {
    codeLoaded = resolve;
  });
  const Import = onDemandDialog(async () => {
    await code;
    return {
      default: ({ onClose }: { onClose(): void }) => (
        <DialogFrame open title="Import" onClose={onClose}>
          a.json
        </DialogFrame>
      ),
    };
  });
  render(<OpenDialog />);
  openDialog((onClose) => <Import onClose={onClose} />);
  const answer = askToConfirm({ title: "Replace a", verb: "Replace", content: "It exists." });
  codeLoaded();
  await expect.element(page.getByText("a.json")).toBeVisible();
  await page.getByRole("button", { name: "Replace" }).click();
  expect(await answer).toBe(true);
});

test("a dialog whose save ends after it was canceled doesn't close the next one", async () => {
  render(<OpenDialog />);
  let endSave = () => {};
  openDialog((onClose) => {
    endSave = onClose;
    return (
      <DialogFrame open title="Edit a" onClose={onClose}>
        a
      </DialogFrame>
    );
  });
  await page.getByRole("button", { name: "Cancel" }).click();
  openDialog((onClose) => (
    <DialogFrame open title="Edit b" onClose={onClose}>
      b
    </DialogFrame>
  ));
  endSave();
  await expect.element(page.getByRole("dialog", { name: "Edit b" })).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});
