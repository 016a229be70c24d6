import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { ignoreTypingOnButtons } from "./typing-on-buttons.ts";

test("a text that is typed on a button doesn't press it, but a blank or Enter alone does", async () => {
  ignoreTypingOnButtons();
  const pressed = vi.fn();
  const addButton = () => {
    const button = document.body.appendChild(document.createElement("button"));
    button.addEventListener("click", pressed);
    button.focus();
  };
  addButton();
  await userEvent.keyboard("Left front door{Enter}");
  expect(pressed).not.toHaveBeenCalled();
  addButton();
  await userEvent.keyboard(" {Enter}");
  expect(pressed).toHaveBeenCalledTimes(2);
});
