/*
 * Drives the library's controls in a browser with key presses and clicks, and checks where the
 * focus goes, which callbacks run and what is drawn. The helpers put hosts into the page and
 * register their removal at once, because the tests share one document and a leftover button would
 * be a stop for the next test's Tab. Keyboard tests compare a string of focused ids, one for each
 * key, so a failure shows the step that went wrong.
 */
import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { serviceInjector } from "../base/config.ts";
import { ZRButtonComponent } from "./button.tsx";
import { DefaultDialog } from "./default-dialog.tsx";
import { DialogHandle, type DialogProperties } from "./dialog.ts";
import { type KeyMapOptions, ZRKeyMapDirective } from "./key-map.ts";
import { ModalDialogService, ScriptModalComponent } from "./modal-dialog.tsx";
import { chord, isSameChord, ShortcutService } from "./shortcut-service.ts";
import { PopoverSliderComponent } from "./slider.tsx";

/**
 * Hosts are appended to the body, so the order of the calls is the order in which Tab meets them.
 */
function mount(html = "") {
  const host = document.body.appendChild(document.createElement("div"));
  host.innerHTML = html;
  onTestFinished(() => host.remove());
  return host;
}

/**
 * `flushSync` puts the content into the page before this returns, so a test can query it at once.
 * Finish callbacks run newest first: the root is unmounted before its host is removed.
 */
function render(content: ReactNode) {
  const root = createRoot(mount());
  flushSync(() => root.render(content));
  onTestFinished(() => root.unmount());
}

/** A region between two buttons. */
function region(html: string, options: KeyMapOptions) {
  // The outer buttons give the focus somewhere to land when Tab leaves the region, as the "after"
  // in the expected strings shows.
  mount("<button id=before></button>");
  const host = Object.assign(mount(html), { id: "host" });
  mount("<button id=after></button>");
  const controller = new AbortController();
  onTestFinished(() => controller.abort());
  return { host, directive: new ZRKeyMapDirective(host, options, controller.signal) };
}

/** The id of the focused element after each key. */
async function press(...keys: string[]) {
  // "Back" stands for Shift+Tab; other names go to the keyboard as they are. An element without an
  // id adds an empty string.
  const ids = [];
  for (const key of keys) {
    await userEvent.keyboard(key === "Back" ? "{Shift>}{Tab}{/Shift}" : `{${key}}`);
    ids.push(document.activeElement?.id);
  }
  return ids.join(" ");
}

describe("keyboard stops", () => {
  test("are walked by tab index, without those that are hidden, disabled or ignored", async () => {
    region(
      `<button id=a tabindex=2></button><button id=b></button><button id=c tabindex=1></button>
       <button disabled></button><p hidden><button></button></p>
       <p id=d zr-keystop=Tab zr-ignore-element><button></button></p>`,
      { keymap: "Modal" },
    );
    // The focus is at the first stop before any key is pressed. Positive tab indexes come first, c
    // with 1 and a with 2, then b and d in document order. The fourth Tab wraps from d to c, and
    // Back wraps to d again.
    expect(document.activeElement?.id).toBe("c");
    expect(await press("Tab", "Tab", "Tab", "Tab", "Back")).toBe("a b d c d");
  });

  test("follow changes deep in their region", async () => {
    const { host } = region("<button id=a></button><p><button id=b></button></p>", { keymap: "Default" });
    // The new button replaces b inside the paragraph, so the host's own list of children doesn't
    // change. Tab from a must still find c.
    host.querySelector("p")?.replaceChildren(Object.assign(document.createElement("button"), { id: "c" }));
    host.querySelector("button")?.focus();
    expect(await press("Tab", "Tab")).toBe("c after");
  });

  test("a container is entered by Enter, wraps by kind, and is left by Escape", async () => {
    const { host } = region(
      "<button id=a></button><p id=x zr-keystop=Arrow>x</p><p id=y zr-keystop=Arrow>y</p><button id=b></button>",
      { keymap: "Container" },
    );
    host.focus();
    // ArrowDown does nothing before Enter. Then Tab goes round a and b alone, and the arrows go
    // round x and y alone, so ArrowDown from a leads to x. Escape puts the focus back on the host.
    expect(
      await press("ArrowDown", "Enter", "Tab", "Tab", "ArrowDown", "ArrowDown", "ArrowDown", "Escape"),
    ).toBe("host a b a x y x host");
  });

  test("a grid moves by rows", async () => {
    const cells = [..."abcd"].map((id) => `<p id=${id} zr-keystop=Arrow>${id}</p>`).join("");
    region(`<div style="display:grid;grid-template-columns:9em 9em">${cells}</div>`, {
      keymap: "ContainerGrid",
    }).host.focus();
    // Two columns make the rows "a b" and "c d". ArrowDown from b skips c and reaches d; with no
    // row below, the second one stays there.
    expect(await press("Enter", "ArrowRight", "ArrowDown", "ArrowDown", "ArrowLeft", "ArrowUp")).toBe(
      "a b d d c a",
    );
  });

  test("a plain region lets Tab out, leaves typing to inputs, and follows its content", async () => {
    const actionDownCommand = vi.fn(() => true);
    const { host, directive } = region("<button id=a></button><input id=b>", {
      keymap: "Default",
      localmap: [{ keyDesc: chord("x"), actionDownCommand }],
    });
    host.querySelector("button")?.focus();
    // The first x runs the command, as the focus is on a button. The second is typed into the
    // input and must not run it.
    expect(await press("x", "Tab", "x", "Tab")).toBe("a b b after");
    expect(actionDownCommand).toHaveBeenCalledOnce();
    expect(host.querySelector("input")?.value).toBe("x");
    host.querySelector("input")?.remove();
    // Polled, because the directive may learn of the removal only after `remove` has returned.
    await expect.poll(() => directive.lastStop?.elem.id).toBe("a");
  });
});

describe("dialogs", () => {
  // Opens a dialog and waits until the focus is inside one, since keys pressed earlier would go to
  // the page. `properties` are spread last, so a test can replace a default, or take a button away
  // with `undefined`.
  async function open(properties: Partial<DialogProperties>) {
    const service = new ModalDialogService();
    onTestFinished(() => service.closeAll());
    const dialog = service.openDialog(DefaultDialog, {
      dialogType: "ModalMessage",
      titleText: "Delete this page?",
      primaryButton: { text: "Delete" },
      secondaryButton: { text: "Cancel" },
      ...properties,
    });
    const onclose = vi.fn();
    const handle = new DialogHandle(dialog, onclose);
    await expect.poll(() => document.activeElement?.closest("[role=dialog]")).toBeTruthy();
    return { dialog, handle, onclose };
  }

  test("keep the focus, report the button and the check box, and give the focus back", async () => {
    mount("<button id=opener></button>").querySelector("button")?.focus();
    const { dialog, onclose } = await open({ checkBox: { text: "Don't ask again" } });
    // Space ticks the check box, which has the focus first. Escape has no effect, as
    // `closeOnEscapeClick` isn't set. Shift+Tab wraps back to the last button and Enter presses
    // it.
    await userEvent.keyboard(" {Escape}{Shift>}{Tab}{/Shift}{Enter}");
    const closed = vi.fn();
    // Subscribed after the dialog has closed: `afterClosed` must still give its result to a late
    // subscriber. The handle reports the same press as 1, not 2.
    dialog.afterClosed.subscribe(closed);
    expect(closed.mock.calls).toEqual([
      [{ button: 2, component: "Dialog", layout: "Default", checkboxChecked: true }],
    ]);
    expect(onclose.mock.calls).toEqual([[1]]);
    expect(document.activeElement?.id).toBe("opener");
    expect(document.querySelector("zr-modal-dialog")).toBeNull();
  });

  test("Escape closes only the dialog, while other shortcuts work inside it", async () => {
    const shortcuts = serviceInjector.get(ShortcutService);
    const pressed: string[] = [];
    const keyDefs = (name: string) =>
      ["Escape", "F2"].map((key) => ({
        keyDesc: chord(key),
        // `push` returns the new length, so this is true and marks the key as handled.
        actionDownCommand: () => pressed.push(`${name} ${key}`) > 0,
      }));
    // Both groups have the same name, and removing it once takes the newer, so F2 must reach
    // "old". The injector's service outlives the test, hence the second removal at the end.
    shortcuts.addShortCuts(keyDefs("old"), "view");
    shortcuts.addShortCuts(keyDefs("new"), "view");
    shortcuts.removeShortCutByName("view");
    onTestFinished(() => void shortcuts.removeShortCutByName("view"));
    const { onclose } = await open({ closeOnEscapeClick: true });
    await press("F2", "Escape");
    // The view defines Escape too, but its command must not run while the dialog takes that key.
    // The handle reports -1 for a close without a button.
    expect(pressed).toEqual(["old F2"]);
    expect(onclose.mock.calls).toEqual([[-1]]);
  });

  test("over a modal dialog of the host they can be used, and Escape closes only them", async () => {
    const host = mount("<dialog><button></button></dialog>").querySelector("dialog");
    // `showModal` makes the rest of the page inert, so dialogs placed outside the host's own could
    // take neither focus nor keys.
    host?.showModal();
    const [first, second] = [
      await open({ closeOnEscapeClick: true }),
      await open({ closeOnEscapeClick: true, titleText: "Really?" }),
    ];
    // `open` waits for the focus to be in some dialog, which the first one already satisfies. The
    // label tells that the second has it now.
    await expect.poll(() => document.activeElement?.closest("[role=dialog]")?.ariaLabel).toBe("Really?");
    await userEvent.keyboard("{Escape}");
    expect([first, second].map(({ handle }) => handle.closed)).toEqual([false, true]);
    await userEvent.keyboard("{Escape}");
    // Escape would by default close a native modal dialog as well, so the host's must be seen to
    // stay open.
    expect([first.onclose.mock.calls, host?.open]).toEqual([[[-1]], true]);
  });

  test("a button with an action leaves the dialog open, and the handle closes it silently", async () => {
    const action = vi.fn();
    const { handle, onclose } = await open({
      dialogType: "Panel",
      secondaryButton: { text: "Retry", action },
    });
    await page.getByRole("button", { name: "Retry" }).click();
    expect([action.mock.calls.length, handle.closed]).toEqual([1, false]);
    // Closing through the handle is the caller's own act, so `onclose` isn't called.
    handle.close();
    expect(document.querySelector("zr-modal-dialog")).toBeNull();
    expect(onclose).not.toHaveBeenCalled();
  });

  test("a waiting dialog without buttons holds the focus", async () => {
    mount("<button></button>");
    await open({ dialogStatus: "Waiting", primaryButton: undefined, secondaryButton: undefined });
    // With no button to stop at, the focus rests on the dialog's frame and both directions stay
    // there, although the page has a button outside.
    expect(await press("Tab", "Back")).toMatch(/^\S+-frame \S+-frame$/);
  });

  test("a script gets a container with a size", async () => {
    const service = new ModalDialogService();
    const initialized = new Promise<ScriptModalComponent>((resolve) => {
      // Set before the dialog opens, so that the call can't be missed.
      ScriptModalComponent.modalInitialized = resolve;
    });
    onTestFinished(() => service.closeAll());
    service.openDialog(ScriptModalComponent, { dialogType: "ModalWindow" });
    expect((await initialized).container.clientHeight).toBeGreaterThan(innerHeight / 2);
  });
});

test("a letter with Alt is known by its key where it types another character", () => {
  const pressed = (key: string, code: string) =>
    isSameChord(chord("Alt+p"), new KeyboardEvent("keydown", { key, code, altKey: true }));
  // π gives way to the letter of KeyP. A key that already reports a letter counts by that letter
  // wherever it sits: p on KeyL matches, l on KeyP doesn't.
  expect([pressed("π", "KeyP"), pressed("p", "KeyL"), pressed("l", "KeyP")]).toEqual([true, true, false]);
});

test("a toolbar button's classes follow its state", () => {
  render(
    [false, true].map((held) => (
      <ZRButtonComponent key={`${held}`} type="toolbar" active disabled mouseDown={held} />
    )),
  );
  expect([...document.querySelectorAll("zr-button button")].map(({ className }) => className)).toEqual([
    "zr-btn-toolbar zr-btn-disabled-toolbar zr-btn-active-toolbar",
    "zr-btn-disabled-toolbar zr-btn-active-toolbar zr-btn-toolbar-active-mousedown",
  ]);
});

test("the slider's input limits, restores and completes what is typed", async () => {
  const onChange = vi.fn();
  const data = { name: "Zoom", slideValue: 100, postfix: "%", minRange: 25, maxRange: 400 };
  render(<PopoverSliderComponent elemId="zoom" data={data} onChange={onChange} />);
  const input = page.getByRole("textbox", { name: "Zoom" });
  // The order matters: "4x" can't be read and falls back to the 400 that the entry before it left.
  // "12." stays as typed, since a fraction may follow.
  for (const [typed, shown] of Object.entries({ "500 ": "400", "4x": "400", "12.": "12.", "12%": "12%" })) {
    await input.fill(typed);
    await expect.element(input).toHaveValue(shown);
  }
  await userEvent.keyboard("{Enter}");
  await page.getByRole("button", { name: "Increase" }).click();
  await expect.element(input).toHaveValue("34%");
  // 500 is cut to 400, "4x" and "12." report nothing, and "12%" reports 12 although it is below
  // the minimum. Enter raises it to 25, and one click adds the step of 9.
  expect(onChange.mock.calls.flat()).toEqual([400, 12, 25, 34]);
});
