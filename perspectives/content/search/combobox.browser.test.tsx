/*
 * Checks in a real browser which option Enter takes in the combobox and how a click treats the
 * text in the field. All steps use one mounted field, so each starts with the value that the step
 * before has picked.
 */
import { ThemeProvider } from "@mui/material";
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { theme } from "#shell/theme";
import { Combobox } from "./combobox.tsx";

/**
 * The first word is the group, the rest is the label and the whole is the code. "file Claim
 * document" stands before "folder Claim", so taking the first match for "claim" would fail.
 */
const types = ["file Claim document", "file Audit", "folder Audit", "folder Claim", "folder Işık"];

/**
 * Shows the picked value as the placeholder, where the test reads it; "null" means that nothing
 * was picked.
 */
function TypeField() {
  const [value, setValue] = useState<string | null>(null);
  return (
    <Combobox<string>
      aria-label="Type"
      value={value}
      options={types}
      labelOf={(type) => type.replace(/^\w+ /, "")}
      codeOf={(type) => type}
      groupOf={(type) => type.replace(/ .*/, "")}
      onPick={setValue}
      placeholder={String(value)}
    />
  );
}

test("Enter takes the option whose whole name was typed, also in place of one that holds it", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => root.unmount());
  root.render(
    <ThemeProvider theme={theme}>
      <TypeField />
    </ThemeProvider>,
  );
  const field = page.getByRole("combobox", { name: "Type" });
  // The order matters: "audit" keeps "folder Audit" because that is the present value, although
  // "file Audit" comes first in the list.
  for (const [typed, picked] of [
    ["nothing that fits", "null"],
    ["claim", "folder Claim"],
    ["claim d", "file Claim document"],
    ["claim", "folder Claim"],
    ["folder audit", "folder Audit"],
    ["audit", "folder Audit"],
    ["ışık", "folder Işık"],
  ] as const) {
    await field.fill(typed);
    await userEvent.keyboard("{Enter}");
    await expect.element(field).toHaveAttribute("placeholder", picked);
  }
  // A click on the field replaces its text, also while it has the focus.
  await field.click();
  // Closes the list but leaves the focus, so the next click opens it in a focused field.
  await userEvent.keyboard("{Escape}");
  await field.click();
  // Unlike `fill`, the keyboard doesn't clear the field, so this works only if the click has
  // selected the old text.
  await userEvent.keyboard("claim d{Enter}");
  await expect.element(field).toHaveAttribute("placeholder", "file Claim document");
});
