/*
 * Checks in real editors that viewports set the content area's width, adapt tables and are
 * restored from local storage, and that dragging and keys work within their limits. The tests
 * share the browser's storage, so the stored choice is cleared after each one.
 */
import { afterEach, expect, test } from "vitest";
import type { EditorMode } from "#richtext/core";
import { createEditor, modes, pressKeys, setCaretAfter } from "#richtext/testing";
import { ResponsivePlugin } from "./responsive-plugin.ts";

const viewportKey = "responsive-viewport";
// Without this, a viewport chosen in one test would be restored by the editor of the next.
afterEach(() => {
  for (const key of [viewportKey, "responsive-custom-width"]) localStorage.removeItem(key);
});

function open(mode?: EditorMode) {
  const html = '<div>a</div><div class="html-editor-table responsive-table">b</div>';
  const editor = createEditor({ mode, html, plugins: [new ResponsivePlugin()] });
  const find = (selector: string) => editor.getDOMContext().querySelector(selector);
  setCaretAfter(editor, "a");
  return { editor, find, style: editor.getContainer().style };
}

test.each(modes)(
  "the menu narrows the content and adapts tables, and the choice is restored, in mode %s",
  async (mode) => {
    const { editor, find, style } = open(mode);
    const changes: unknown[] = [];
    editor.on("viewportChanged", (change) => changes.push(change));
    // The first report comes from a resize observer, which runs later, so the test has to wait for
    // it.
    await expect.poll(() => changes).toMatchObject([{ viewport: "responsive" }]);
    // The fluid viewport would strip this class if it were applied to the tables, so its presence
    // shows that loading leaves them alone.
    expect(editor.getHtml()).toContain("responsive-table");

    find(".viewport-indicator")?.click();
    find('[data-viewport="mobile"]')?.click();
    expect([style.width, style.maxWidth, changes.at(-1)]).toEqual([
      "320px",
      "320px",
      { viewport: "mobile", width: 320 },
    ]);
    expect(editor.getHtml()).toContain("responsive-table breakpoint-320");
    expect(find(".html-editor-responsive-resize-handle")).toBeNull();
    editor.triggerEvent("responsive-tablet");
    // The closing quote proves that no breakpoint follows, and the text before it that
    // "breakpoint-320" is gone.
    expect(editor.getHtml()).toContain('responsive-table breakpoint-768"');
    // A second editor reads the tablet choice from storage; a stored "desktop" is passed over, and
    // the fluid viewport fills the parent.
    expect(open(mode).style.width).toBe("768px");
    localStorage.setItem(viewportKey, "desktop");
    expect(open(mode).style.width).toBe("100%");
  },
);

test.each(modes)("a dragged width survives cycling until Ctrl+0, in mode %s", async (mode) => {
  const { editor, find, style } = open(mode);
  const move = (clientX: number) => {
    editor.getContainer().ownerDocument.dispatchEvent(new MouseEvent("mousemove", { clientX }));
    return style.width;
  };
  find(".html-editor-responsive-resize-handle")?.dispatchEvent(new MouseEvent("mousedown"));
  // Both moves overshoot by far and are held at the narrowest and the widest fixed viewport.
  expect([move(-5000), move(5000)]).toEqual(["320px", "1920px"]);
  editor.getContainer().ownerDocument.dispatchEvent(new MouseEvent("mouseup"));
  // After the button is released, moving the mouse no longer changes the width.
  expect(move(0)).toBe("1920px");
  // The fluid viewport is last in the order, so the right arrow wraps to mobile and the left one
  // wraps back to the dragged 1920 pixels. Ctrl+0 then discards that width.
  for (const [key, width] of [
    ["{ArrowRight}", "320px"],
    ["{ArrowLeft}", "1920px"],
    ["0", "100%"],
  ]) {
    await pressKeys(`{Control>}${key}{/Control}`);
    expect(style.width).toBe(width);
  }
  expect(editor.getHtml()).not.toMatch(/responsive|breakpoint/);
});

test("keys pressed in a field of the host leave the viewport alone", async () => {
  const { editor, style } = open();
  const field = document.createElement("input");
  // The field stands outside the content area, the toolbar and the menu, so the plugin ignores its
  // keys.
  editor.getInnerContainer().after(field);
  field.focus();
  await pressKeys("{Control>}2{ArrowRight}{/Control}");
  expect(style.width).toBe("100%");
  field.remove();
});
