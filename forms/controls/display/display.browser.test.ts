/*
 * Checks links, labels, images, separators and buttons in mounted forms. One test follows a
 * property into a link's address, one feeds in script and markup, and one follows a press to the
 * host and back into a label.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { inside, mountForm } from "../testing/mount-form.ts";
import type { Label, TextButton } from "./index.ts";
import { displaySample } from "./sample.ts";

test("a link follows the property in its query, encoded", async () => {
  const { control } = await mountForm(displaySample);
  const link = inside(control("link"), "a");
  expect(link).toHaveAttribute("href", "https://claims.example/track?id=C-2041");
  await control("claim").commit("a&b #1");
  // Left as they are, "&" would start another parameter and "#" a fragment, so the claim number
  // would arrive cut short.
  expect(link).toHaveAttribute("href", "https://claims.example/track?id=a%26b%20%231");
});

test("script addresses and markup in a definition or a value do nothing", async () => {
  // The tab in the link's address matters: URL parsing drops it, so a search for the plain word
  // "javascript" would not find it.
  const { control } = await mountForm({
    schema: { properties: { note: { type: "string" } } },
    data: { note: "<img src=x> & more" },
    controls: [
      { type: "link", id: "link", url: "java\tscript:alert(1)", label: { text: "Open" } },
      { type: "label", id: "label", propertyPath: "note" },
      { type: "image", id: "image", imageData: 'x" onerror="alert(1)' },
      { type: "separator", id: "line", border: "border-top: 2px dotted; } hr { display: none" },
    ],
  });
  expect(inside(control("link"), "a")).not.toHaveAttribute("href");
  expect(control<Label>("label").label).toHaveTextContent("<img src=x> & more");
  expect(inside(control("image"), "img")).not.toHaveAttribute("onerror");
  // The valid border still applies, while the text after it must not become a rule that hides the
  // line.
  expect(getComputedStyle(control("line")).borderTopStyle).toBe("dotted");
  expect(inside(control("line"), "hr")).toBeVisible();
});

test("a press reaches the host by the button's name, unless the form is read-only", async () => {
  const { root, control } = await mountForm(displaySample);
  // Focus on the control goes on to its inner button, which is why Enter presses it.
  control("find").focus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => control<Label>("pressed").label?.textContent).toBe("Find policy was pressed.");
  root.dataset.readOnly = "true";
  expect(control<TextButton>("submit").textButton).toBeDisabled();
});
