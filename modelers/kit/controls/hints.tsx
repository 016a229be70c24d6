/*
 * Shows one shared tooltip for a whole shadow tree. Listeners on the root follow the pointer and
 * the focus, `owner` holds the element whose hint is waiting or shown, and `show` fills and places
 * the popover after the delay.
 */
import { useEffect, useRef } from "react";

/** How long the pointer rests before a hint shows, in milliseconds. */
const delay = 400;
/**
 * In pixels: the distance from the element, and the least distance from the window's left and
 * right edges.
 */
const gap = 6;

/** Shows what `data-hint` of the element under the pointer or with the focus says; a second line names the keys. */
export function Hints({ root }: { readonly root: ShadowRoot }) {
  const box = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const hint = box.current;
    if (!hint) return;
    const end = new AbortController();
    // Scroll events of inner elements don't bubble, so the root gets them only while capturing.
    const options = { signal: end.signal, capture: true };
    let timer: ReturnType<typeof setTimeout> | undefined;
    let owner: Element | null = null;
    const hide = () => {
      clearTimeout(timer);
      owner = null;
      hint.hidePopover();
    };
    const follow = (event: Event) => {
      const target = event.target instanceof Element ? event.target.closest("[data-hint]") : null;
      // Moving between children of the same owner neither restarts the delay nor hides the hint.
      if (target === owner) return;
      hide();
      owner = target;
      if (target) timer = setTimeout(() => show(hint, target), delay);
    };
    const focus = (event: Event) =>
      event.target instanceof Element && event.target.matches(":focus-visible") && follow(event);
    root.addEventListener("pointerover", follow, options);
    root.addEventListener("focusin", focus, options);
    for (const type of ["pointerdown", "keydown", "focusout", "scroll"])
      root.addEventListener(type, hide, options);
    root.host.addEventListener("pointerleave", hide, options);
    return () => {
      clearTimeout(timer);
      end.abort();
    };
  }, [root]);

  return <div ref={box} className="hint" popover="manual" role="tooltip" />;
}

function show(hint: HTMLElement, target: Element): void {
  const [text = "", keys] = target.getAttribute("data-hint")?.split("\n") ?? [];
  // The element may have been removed during the delay.
  if (!target.isConnected || text === "") return;
  hint.replaceChildren(text);
  if (keys) {
    const shortcut = document.createElement("kbd");
    shortcut.textContent = keys;
    hint.append(shortcut);
  }
  // Must come before the measuring: a closed popover isn't rendered and has no size.
  hint.showPopover();
  const place = target.getBoundingClientRect();
  const { width, height } = hint.getBoundingClientRect();
  // Centers the hint on the element, then keeps it in the window. With a window 1000 wide, a hint
  // 100 wide and an element 30 wide at 960, centering gives 925, and the right limit makes it 894.
  const left = Math.min(innerWidth - width - gap, Math.max(gap, place.left + place.width / 2 - width / 2));
  const isRoomBelow = place.bottom + gap + height < innerHeight;
  hint.style.left = `${left}px`;
  hint.style.top = `${isRoomBelow ? place.bottom + gap : place.top - gap - height}px`;
}
