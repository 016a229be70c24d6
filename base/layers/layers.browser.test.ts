/*
 * Lays out real elements to see where a panel lands as its anchor scrolls, and where Tab leads
 * within a modal element. Each test adds its own container to the body and has it removed at the
 * end, so that no leftovers disturb the next layout or focus order.
 */
import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getFocusedElement, keepBeside, trapTab } from "./index.ts";

const scaled = "transform: translate(30px, 20px) scale(0.5)";

test.each([
  { style: "", isOnTop: true, side: "above" },
  { style: scaled, isOnTop: true, side: "above" },
  { style: scaled, isOnTop: false, side: "above" },
  { style: "zoom: 0.5", isOnTop: true, side: "below" },
  { style: "zoom: 0.5; transform: translate(0)", isOnTop: false, side: "above" },
])(
  "a panel follows its anchor, also out of sight; in the top layer: $isOnTop; frame: '$style'",
  async (frame) => {
    // The height decides the sides: without a style, the anchor ends near 540 of 600 pixels, too
    // little room below for a panel of 300, so it flips above.
    await page.viewport(800, 600);
    const scrolled = document.body.appendChild(document.createElement("div"));
    onTestFinished(() => scrolled.remove());
    scrolled.style.cssText = `height: 580px; overflow: auto; ${frame.style}`;
    scrolled.innerHTML = `<button style="display: block; margin: 500px 0 2000px; height: 40px">Open</button>
    <div style="position: fixed; inset: 0 auto auto 0; margin: 0; height: 300px">Panel</div>`;
    const [anchor, panel] = scrolled.children as unknown as [HTMLElement, HTMLElement];
    // In the top layer, the container neither clips the panel nor positions it. Otherwise a
    // transform makes the container what the fixed panel is placed against.
    if (frame.isOnTop) {
      panel.popover = "manual";
      panel.showPopover();
    }
    onTestFinished(keepBeside(anchor, panel, ["bottom", "top"]));
    const side = () => {
      const [box, around] = [panel.getBoundingClientRect(), anchor.getBoundingClientRect()];
      if (Math.abs(around.top - box.bottom) < 1) return "above";
      return Math.abs(box.top - around.bottom) < 1 ? "below" : "elsewhere";
    };
    await expect.poll(side).toBe(frame.side);
    // Moves the anchor from 500 to about 100 pixels below the container's top, which frees the
    // room below.
    scrolled.scrollTop = 400;
    await expect.poll(side).toBe("below");
    // Beyond the anchor's end at 540, so it is out of sight. The panel lacks the focus and is
    // therefore hidden.
    scrolled.scrollTop = 1000;
    await expect.poll(() => panel.checkVisibility({ visibilityProperty: true })).toBe(false);
  },
);

test("Tab goes round in a modal element, through shadow roots and past radio buttons that aren't chosen", async () => {
  const modal = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => modal.remove());
  // Only "first" is a stop here. Each other control is left out for a reason of its own: not
  // chosen, disabled, no link, invisible or inert.
  modal.innerHTML = `<input type="radio" name="r"><input type="radio" name="r" id="first" checked>
    <button disabled>Off</button><p></p><a>No link</a><button style="visibility: hidden">Hidden</button>
    <div inert><button>Inert</button></div>`;
  modal
    .querySelector("p")
    ?.attachShadow({ mode: "open" })
    .append(Object.assign(document.createElement("button"), { id: "last" }));
  modal.addEventListener("keydown", (event) => trapTab(modal, event));
  modal.querySelector<HTMLElement>("#first")?.focus();
  // Backward, the stops are reversed to "last", "first"; the focus is on the final one, so it
  // wraps to "last".
  await userEvent.tab({ shift: true });
  expect(getFocusedElement()?.id).toBe("last");
  // For a listener outside the shadow root, `event.target` would be the paragraph; the composed
  // path still begins with the button.
  await userEvent.tab();
  expect(getFocusedElement()?.id).toBe("first");
});
