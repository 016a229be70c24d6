/*
 * Drives one shared tooltip element for everything inside a shadow root. Pointer and focus events
 * pass through `schedule`, which finds the nearest annotated ancestor and starts a timer; when it
 * fires, `show` fills the popover and has it follow its anchor. `hide` undoes all of that and runs
 * before each new anchor, on input or scrolling, and on unmount.
 */
import { useEffect, useRef } from "react";
import { keepBeside } from "#base/layers";

/** Milliseconds of hovering before a tooltip appears. */
const delay = 400;

/** Shows the `data-tooltip` of the hovered or focused element. A second line is shown as the keyboard shortcut. */
export function Tooltips({ root }: { readonly root: ShadowRoot }) {
  const element = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const tooltip = element.current;
    if (!tooltip) return;
    const listeners = new AbortController();
    // Scroll events of inner elements don't bubble, so only a capturing listener on the root sees
    // them.
    const options = { signal: listeners.signal, capture: true };
    let timer: ReturnType<typeof setTimeout> | undefined;
    let anchor: Element | null = null;
    let stopFollowing: (() => void) | undefined;
    const hide = () => {
      clearTimeout(timer);
      stopFollowing?.();
      anchor = null;
      tooltip.hidePopover();
    };
    const schedule = (event: Event) => {
      const [origin] = event.composedPath();
      const target = origin instanceof Element ? origin.closest("[data-tooltip]") : null;
      // Moving between children of one anchor neither restarts the delay nor makes the tooltip
      // flicker.
      if (target === anchor) return;
      hide();
      anchor = target;
      if (target) timer = setTimeout(() => (stopFollowing = show(tooltip, target)), delay);
    };
    const scheduleOnFocus = (event: Event) =>
      event.target instanceof Element && event.target.matches(":focus-visible") && schedule(event);
    root.addEventListener("pointerover", schedule, options);
    root.addEventListener("focusin", scheduleOnFocus, options);
    for (const type of ["pointerdown", "keydown", "focusout", "scroll"])
      root.addEventListener(type, hide, options);
    root.host.addEventListener("pointerleave", hide, options);
    return () => {
      hide();
      listeners.abort();
    };
  }, [root]);

  return <div ref={element} className="qv-tooltip qv-case-tooltip" popover="manual" role="tooltip" />;
}

/** @returns stops following the element */
function show(tooltip: HTMLElement, target: Element): (() => void) | undefined {
  // "Save\nCtrl+S" gives the text "Save" and the keys "Ctrl+S".
  const [text = "", keys] = target.getAttribute("data-tooltip")?.split("\n") ?? [];
  // The element may have left the page during the delay.
  if (!target.isConnected || text === "") return;
  tooltip.replaceChildren(text);
  if (keys) {
    const shortcut = document.createElement("kbd");
    shortcut.textContent = keys;
    tooltip.append(shortcut);
  }
  tooltip.showPopover();
  return keepBeside(target, tooltip, ["bottom", "top"], { gap: 6 });
}
