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
  // A double click.
  openDialog((onClose) => <Import onClose={onClose} />);
  openDialog((onClose) => <Import onClose={onClose} />);
  const answer = askToConfirm({ title: "Replace a", verb: "Replace", content: "It exists." });
  codeLoaded();
  await expect.element(page.getByText("a.json")).toBeVisible();
  await page.getByRole("button", { name: "Replace" }).click();
  expect(await answer).toBe(true);
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});

test("a dialog closes only itself, and one that was slow to open leaves the entries of another", async () => {
  const show = (title: string) => {
    let close = () => {};
    openDialog((onClose) => {
      close = onClose;
      return (
        <DialogFrame open title={title} onClose={onClose}>
          <input aria-label={title} />
        </DialogFrame>
      );
    });
    return () => close();
  };
  render(<OpenDialog />);
  const closeFirst = show("First");
  await page.getByRole("button", { name: "Cancel" }).click();
  show("Second");
  await page.getByLabelText("Second").last().fill("Entered");
  closeFirst();
  const closeLate = show("Late");
  await expect.element(page.getByRole("dialog", { name: "Late" })).toBeVisible();
  closeLate();
  await expect.element(page.getByRole("textbox", { name: "Second" })).toHaveValue("Entered");
});

test("of two questions, the second waits for the answer to the first, and the same one is asked once", async () => {
  render(<OpenDialog />);
  const ask = (name: string) => askToConfirm({ title: `Replace ${name}`, verb: "Replace", content: name });
  const answers = [ask("a"), ask("a"), ask("b")];
  const press = async (question: string, name: string) =>
    page.getByRole("dialog", { name: question }).getByRole("button", { name }).click();
  await press("Replace a", "Replace");
  await press("Replace b", "Cancel");
  expect(await Promise.all(answers)).toEqual([false, true, false]);
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});
