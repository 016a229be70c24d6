/*
 * Runs `saveChanges` behind a real form dialog, with a stored record that the test controls and a
 * mocked `write`. Saving reads the record, merges the edits into it, asks if a value is contested,
 * and only then writes. The tests follow the ways through this: consent and refusal, a deleted
 * record, and a cancel during the read.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { success } from "#base/result";
import { useNotification } from "#shell/context";
import { OpenDialog, openDialog } from "../dialog/open-dialog.tsx";
import type { RunningDialog } from "../dialog/running-dialog.ts";
import { FormDialog } from "../form/form-dialog.tsx";
import { StackedRow } from "../form/stacked-row.tsx";
import { TextInput } from "../form/text-input.tsx";
import { useForm } from "../form/use-form.ts";
import { render } from "../testing/render.tsx";
import { saveChanges } from "./save-changes.tsx";

interface Policy {
  mandate: string;
  scope: string;
}

const button = (name: string) => page.getByRole("button", { name, exact: true });

interface EditorProps {
  stored: Policy | null | Promise<Policy>;
  write(values: Policy, latest: Policy): Promise<boolean>;
  onClose(): void;
}

function Editor({ stored, write, onClose }: EditorProps) {
  // Both values begin as "old", which makes that the original of the merge. Only the mandate has
  // an input, so a different scope can only come from the stored record.
  const form = useForm<Policy>({ mandate: "old", scope: "old" }, { mandate: { label: "Mandate" } });
  const save = (edited: Policy, { signal, closeIf }: RunningDialog) =>
    closeIf(
      saveChanges({
        name: "Motor",
        original: form.began,
        edited,
        fields: form.fields,
        // Awaiting takes a plain record as well as a promise that the test settles later. Each
        // read returns the same object, so a change the test makes to it shows in the next one.
        read: async () => success(await stored),
        write,
        signal,
      }),
    );
  return (
    <FormDialog form={form} title="Edit Motor" verb="Save" onSave={save} onClose={onClose}>
      <StackedRow form={form} name="mandate">
        {(field) => <TextInput {...field} />}
      </StackedRow>
    </FormDialog>
  );
}

/** Edits a policy that was read as { mandate: "old", scope: "old" }. */
function edit(stored: EditorProps["stored"]) {
  const write = vi.fn(async (_values: Policy, _latest: Policy) => true);
  render(<OpenDialog />);
  openDialog((onClose) => <Editor stored={stored} write={write} onClose={onClose} />);
  return write;
}

test("a value that somebody else has changed too is replaced only with the user's consent", async () => {
  // The two blocks must be shown on separate lines. Without a break between them the row's name
  // would run together as "theirown".
  const stored = { mandate: "<div>their</div><div>own</div>", scope: "theirs" };
  const write = edit(stored);
  await page.getByLabelText("Mandate").fill("mine");
  await button("Save").click();
  await expect.element(page.getByRole("row", { name: "Mandate their own mine" })).toBeVisible();
  // The form behind the question has a Cancel button too; the last one belongs to the question.
  await button("Cancel").last().click();
  await expect.element(page.getByLabelText("Mandate")).toHaveValue("mine");
  expect(write).not.toHaveBeenCalled();
  await button("Save").click();
  await expect.element(button("Replace")).toBeVisible();
  // They go on while the question is open.
  stored.scope = "later";
  await button("Replace").click();
  // The second read finds the same contested mandate that was agreed to, so it writes without
  // asking again, and the newer scope is kept.
  await vi.waitFor(() => expect(write).toHaveBeenCalledWith({ mandate: "mine", scope: "later" }, stored));
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});

test("a record that was deleted meanwhile isn't written, and the entries stay", async () => {
  const write = edit(null);
  await page.getByLabelText("Mandate").fill("mine");
  await button("Save").click();
  await vi.waitFor(() =>
    expect(useNotification.getState().current?.text).toBe("Motor was deleted meanwhile."),
  );
  await expect.element(page.getByLabelText("Mandate")).toHaveValue("mine");
  expect(write).not.toHaveBeenCalled();
});

test("what was canceled while the record was read isn't written", async () => {
  // The promise's executor runs at once, so `answer` is already the real resolver when the test
  // calls it.
  let answer = (_stored: Policy) => {};
  const stored = new Promise<Policy>((resolve) => {
    answer = resolve;
  });
  const write = edit(stored);
  await page.getByLabelText("Mandate").fill("mine");
  await button("Save").click();
  await button("Cancel").click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  // This equals the original, so nothing is contested and no question would hold the save back.
  // Only the aborted signal stops the write.
  answer({ mandate: "old", scope: "old" });
  await stored;
  // The save would write in the microtasks after the answer.
  await new Promise((resolve) => setTimeout(resolve));
  expect(write).not.toHaveBeenCalled();
});
