/*
 * Plays through the toolbar, popups, menus and resize handles in a browser, by keys, pointer
 * events and touches, and checks what is left: content, values, visibility. Each test builds its
 * own editor; popups, menus and resizers go through owned, which destroys them when the test ends.
 * Selection and focus carry over from step to step, so the order of selecting text, opening
 * something and pressing keys matters.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { cdp, page, server, userEvent } from "vitest/browser";
import { HtmlEditor } from "#richtext/core";
import { contentOf, createEditor, findButton, modes, pressKeys, selectText } from "#richtext/testing";
import { ContextMenu } from "./context-menu.ts";
import { ElementResizer } from "./element-resizer.ts";
import { createToolbarButton } from "./elements.ts";
import { EditorPopup } from "./popup.ts";
import type { PopupItem, PopupValue } from "./popup-items.ts";

/**
 * Call it inside a running test. The object is destroyed after a failed expectation too, so
 * nothing is left open for the next test.
 */
function owned<Owned extends { destroy(): void }>(object: Owned): Owned {
  onTestFinished(() => object.destroy());
  return object;
}

/**
 * The event goes straight to the target; the coordinates are just numbers for the listeners. A
 * missing target is passed over silently and shows only in a later expectation.
 */
const mouse = (target: EventTarget | null, type: string, clientX: number, clientY = 0) =>
  target?.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true }));

describe.each(modes)("in mode %s", (mode) => {
  test("the toolbar is one Tab stop, and its buttons act on the selection by keys", async () => {
    const editor = createEditor({ mode, html: "<div>abc</div>" });
    const onClick = () => editor.getTextFormatter().toggleStyle("bold");
    const buttons = [{}, { disabled: true }, { onClick }, {}].map((options) =>
      createToolbarButton({ icon: "x", ...options }),
    );
    editor.getToolbar()?.append(...buttons);
    selectText(editor, "b");
    // Shift+Tab enters the bar from the content, and Home goes to buttons[0] wherever ArrowLeft
    // led. ArrowRight passes the disabled buttons[1] and lands on buttons[2], the one with
    // onClick.
    await pressKeys("{Shift>}{Tab}{/Shift}{ArrowLeft}{Home}{ArrowRight}{Enter}");
    expect(contentOf(editor)).toBe('<div>a<span class="format-bold">b</span>c</div>');
    expect(buttons.filter((button) => button.matches('[tabindex="0"]'))).toEqual([buttons[2]]);
  });

  test("a popup keeps Tab inside, closes on Escape and gives the selection back", async () => {
    const editor = createEditor({ mode, html: "<div>abc</div>" });
    const buttons = [{ label: "OK", onClick() {} }];
    const popup = owned(new EditorPopup(editor, { items: [{ type: "input", id: "name" }], buttons }));
    selectText(editor, "b");
    popup.show();
    // The first Tab reaches the field, the second the OK button, and the third comes round to the
    // field again. After Escape the x replaces the selected b, which gives axc.
    await pressKeys("{Tab}{Tab}{Tab}name{Escape}x");
    expect(popup.getValue("name")).toBe("name");
    expect(popup.isOpen()).toBe(false);
    expect(contentOf(editor)).toBe("<div>axc</div>");
  });

  test("Enter in a popup's field presses the main button, once the field has reported its change", async () => {
    const editor = createEditor({ mode, html: "<div>abc</div>" });
    const log: string[] = [];
    const buttons = [{ label: "OK", variant: "primary" as const, onClick: () => log.push("OK") }];
    const popup = owned(new EditorPopup(editor, { items: [{ type: "input", id: "name" }], buttons }));
    popup.getElement().addEventListener("change", () => log.push("change"));
    popup.show();
    popup.setFocus("name");
    // Typing doesn't fire change yet; the browser does that when the value is committed. The
    // shared log shows that this comes before the click, so a click handler finds the change
    // already reported.
    await pressKeys("a{Enter}");
    expect(log).toEqual(["change", "OK"]);
  });

  test("a menu and its submenu work by keys, and give the selection back", async () => {
    const editor = createEditor({ mode, html: "<div>abc</div>" });
    const onClick = vi.fn();
    const subMenu = [
      { label: "Off", disabled: true },
      { label: "Run", onClick },
    ];
    // The divider can't take the focus: the first ArrowDown goes to First, the second to More. In
    // the submenu Off is passed over as disabled, so Enter presses Run.
    const menu = owned(
      new ContextMenu(editor, [{ label: "First" }, { type: "divider" }, { label: "More", subMenu }]),
    );
    selectText(editor, "b");
    menu.show(editor.getContainer(), 10, 10);
    // One Escape closes one of them.
    await pressKeys("{ArrowDown}{ArrowDown}{ArrowRight}{Escape}{ArrowRight}{Enter}{Escape}x");
    expect(onClick).toHaveBeenCalledOnce();
    expect(contentOf(editor)).toBe("<div>axc</div>");
  });

  test("a resize handle stops at its limits, and subscribers hear of the size once", async () => {
    const editor = createEditor({ mode, html: '<div style="width: 120px">a</div>' });
    const line = editor.getContainer().firstElementChild as HTMLElement;
    owned(new ElementResizer(line, { editor, maxHeight: 300 }));
    // What the resizer itself adds to the line has to settle before the subscription, or it could
    // count as a change.
    await editor.waitForDOMStabilization(0);
    const onChange = vi.fn();
    editor.subscribeToContentChange(onChange);
    // The drag goes 100 px to the left and 400 px down. The width would be 120 - 100 = 20 px but
    // stops at 50; the height stops at the maxHeight of 300.
    mouse(line.lastElementChild, "mousedown", 200);
    mouse(line.ownerDocument, "mousemove", 100, 400);
    await editor.waitForDOMStabilization(0);
    mouse(line.ownerDocument, "mouseup", 100, 400);
    expect(onChange.mock.calls).toEqual([
      ['<div style="width: 50px; position: relative; height: 300px;">a\n</div>'],
    ]);
  });
});

// Each row gives the type, the value of an untouched item and one to write. An untouched list has
// its first option, a range the browser's default of 50. Number.NaN can be compared because toBe
// uses Object.is. Writing 0 to the range shows that a falsy value isn't taken for a missing one.
test.each<[PopupItem["type"], PopupValue, PopupValue]>([
  ["input", "", "a"],
  ["textarea", "", "a\nb"],
  ["checkbox", false, true],
  ["list", "a", "b"],
  ["number", Number.NaN, 1.5],
  ["range", 50, 0],
  ["date", "", "2024-02-29"],
  ["time", "", "10:30"],
  ["datetime-local", "", "2024-02-29T10:30"],
  ["color", "#000000", "#ff0000"],
])("a popup's %s item is read and written by its id", (type, initial, value) => {
  const popup = owned(
    new EditorPopup(createEditor(), { items: [{ type, id: "item", options: ["a", "b"] }] }),
  );
  expect(popup.getValue("item")).toBe(initial);
  popup.setValue("item", value);
  expect(popup.getValue("item")).toBe(value);
});

test("the class dark darkens popups", () => {
  const popup = owned(new EditorPopup(createEditor()));
  const background = () => getComputedStyle(popup.getElement()).backgroundColor;
  expect(background()).toBe("rgb(255, 255, 255)");
  document.documentElement.classList.add("dark");
  onTestFinished(() => document.documentElement.classList.remove("dark"));
  expect(background()).toBe("rgb(31, 41, 55)");
});

test("in a modal dialog of the page a popup can be used", async () => {
  const dialog = document.body.appendChild(document.createElement("dialog"));
  const editor = new HtmlEditor(dialog.appendChild(document.createElement("div")));
  onTestFinished(() => {
    editor.destroy();
    dialog.remove();
  });
  // This makes everything outside the dialog inert, so the popup must be put inside it to take
  // focus and keys.
  dialog.showModal();
  const popup = owned(new EditorPopup(editor, { items: [{ type: "input", id: "name" }] }));
  popup.show();
  await pressKeys("{Tab}name{Escape}");
  expect([popup.getValue("name"), popup.isOpen(), dialog.open]).toEqual(["name", false, true]);
});

test("a popup and a menu show in what has become a dialog since they were made", () => {
  const editor = createEditor();
  const popup = owned(new EditorPopup(editor));
  const menu = owned(new ContextMenu(editor, [{ label: "a" }]));
  const dialog = editor.getContainer().parentElement as HTMLElement;
  // The role is set after both were made, so their place has to be looked up in show, not in the
  // constructor.
  dialog.role = "dialog";
  popup.show();
  menu.show(editor.getContainer(), 0, 0);
  for (const { parentElement } of [popup.getElement(), menu.getElement()]) expect(parentElement).toBe(dialog);
});

test("a menu near the corner moves 10 px inside, also in a moved dialog, and a click outside hides it", async () => {
  const editor = createEditor();
  const dialog = editor.getContainer().parentElement as HTMLElement;
  dialog.role = "dialog";
  // A transform makes the dialog the frame of reference even for fixed elements, so viewport
  // coordinates are off by its 20 px.
  dialog.style.transform = "translate(20px, 20px)";
  const menu = owned(new ContextMenu(editor, [{ label: "<b>a</b>" }], { animation: false }));
  menu.show(editor.getContainer(), innerWidth - 5, innerHeight - 5);
  const { right, bottom } = menu.getElement().getBoundingClientRect();
  expect([innerWidth - right, innerHeight - bottom].map(Math.round)).toEqual([10, 10]);
  expect(menu.getElement().textContent).toBe("<b>a</b>");
  await userEvent.click(editor.getContainer());
  expect(menu.getElement().checkVisibility()).toBe(false);
});

test("a submenu stays open while the pointer crosses another item on its way to it", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const editor = createEditor();
  const items = [{ label: "More", subMenu: [{ label: "a" }, { label: "b" }] }, { label: "Other" }];
  owned(new ContextMenu(editor, items, { animation: false })).show(editor.getContainer(), 0, 0);
  const [more, other] = [findButton(editor, "More"), findButton(editor, "Other")];
  mouse(more, "pointerenter", 100, 20);
  const submenu = findButton(editor, "b").parentElement;
  // The pointer leaves More through its lower edge, goes across Other and is in the submenu 100 ms
  // later.
  mouse(more, "pointerleave", 150, more.getBoundingClientRect().bottom);
  mouse(other, "pointerenter", 150, 45);
  vi.advanceTimersByTime(100);
  mouse(submenu, "pointerenter", 210, 50);
  // Runs whatever is still waiting: a closing that wasn't called off when the submenu was entered
  // would happen here.
  vi.runAllTimers();
  expect(submenu?.checkVisibility()).toBe(true);
  mouse(submenu, "pointerleave", 210, 400);
  vi.runAllTimers();
  expect(submenu?.checkVisibility()).toBe(false);
});

/** Moves a finger over an element, or taps it. */
async function touch(element: HTMLElement, from: { x: number; y: number }, way = { x: 0, y: 0 }) {
  const session = cdp() as { send(method: string, parameters: object): Promise<unknown> };
  const { left, top } = element.getBoundingClientRect();
  // The protocol counts from the corner of the whole page, the element from that of its frame, so
  // the frame's position is added.
  const frame = window.frameElement?.getBoundingClientRect();
  const send = (type: string, share: number) => {
    const x = (frame?.left ?? 0) + left + from.x + way.x * share;
    const y = (frame?.top ?? 0) + top + from.y + way.y * share;
    return session.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: type === "touchEnd" ? [] : [{ x, y }],
    });
  };
  await send("touchStart", 0);
  // A way of -200 from y 300 passes 250, 200 and 150 and ends at 100. A tap has no way and so no
  // moves.
  for (const share of way.x || way.y ? [0.25, 0.5, 0.75, 1] : []) await send("touchMove", share);
  await send("touchEnd", 1);
}

test.skipIf(server.browser === "firefox")(
  "on a phone, a tap opens the submenu that it names, and a high menu scrolls under the finger",
  async () => {
    await page.viewport(375, 600);
    const editor = createEditor();
    const onClick = vi.fn();
    const items = [
      { label: "Delete", subMenu: [{ label: "Row", onClick }] },
      ...Array.from({ length: 20 }, (_, index) => ({ label: `Item ${index}` })),
    ];
    const menu = owned(new ContextMenu(editor, items, { animation: false }));
    menu.show(editor.getContainer(), 100, 0);
    const element = menu.getElement();
    await touch(findButton(editor, "Delete"), { x: 20, y: 10 });
    await expect.poll(() => findButton(editor, "Row").checkVisibility()).toBe(true);
    // A submenu that the pointer has left closes after a moment.
    await new Promise((resolve) => setTimeout(resolve, 100));
    // The submenu may open under the finger, but the tap that opened it must not press Row.
    expect([findButton(editor, "Row").checkVisibility(), onClick.mock.calls]).toEqual([true, []]);
    await touch(element, { x: 100, y: 300 }, { x: 0, y: -200 });
    await expect.poll(() => element.scrollTop).toBeGreaterThan(50);
    await touch(element, { x: 150, y: 300 }, { x: -100, y: 0 });
    await expect.poll(() => element.checkVisibility()).toBe(false);
  },
);
