import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import { takeEscape } from "#base/layers";
import { matchesShortcut, type ShortcutName, shortcuts } from "#viewer/store";
import { useSelector } from "./context.ts";
import { useShadowRoot } from "./shadow-root.tsx";

/** A handler that returns false leaves the key to the page. */
export type ShortcutHandlers<Argument> = Partial<
  Record<ShortcutName, (argument: Argument, event: KeyboardEvent) => unknown>
>;

/** Calls a handler when its keys are pressed anywhere in the document. */
export function useShortcuts<Argument = undefined>(
  handlers: ShortcutHandlers<Argument>,
  argument?: Argument,
): void {
  const bindings = useSelector(shortcuts.select);
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    for (const name of Object.keys(handlers) as ShortcutName[]) {
      const handler = matchesShortcut(bindings[name], event) && handlers[name];
      if (handler && handler(argument as Argument, event) !== false && !takeEscape(event))
        event.preventDefault();
    }
  });
  const { shadowHost } = useShadowRoot();
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    // At the viewer itself, before a dialog of the host's page that lies around it hears of the key.
    shadowHost?.addEventListener("keydown", (event) => onKeyDown(event), { signal });
    const onKeyElsewhere = (event: KeyboardEvent) => {
      if (!shadowHost || !event.composedPath().includes(shadowHost)) onKeyDown(event);
    };
    document.addEventListener("keydown", onKeyElsewhere, { signal });
    return () => listeners.abort();
  }, [shadowHost]);
}

/** Like `useShortcuts`, while the focus is in the viewer and the key isn't typed into a field or a dialog. */
export function useViewerShortcuts(handlers: ShortcutHandlers<undefined>): void {
  const { shadowHost } = useShadowRoot();
  const applies = (event: KeyboardEvent) => {
    const path = event.composedPath();
    const isIn = (selector: string) => path.some((node) => node instanceof Element && node.matches(selector));
    const movesCaret = /^(Arrow|Home|End)/.test(event.key);
    const isCommand = ((event.ctrlKey || event.metaKey) && !movesCaret) || /^F\d/.test(event.key);
    if (event.defaultPrevented || !shadowHost || !path.includes(shadowHost) || isIn(".shadow-modal"))
      return false;
    return isCommand || !isIn("input, textarea, select, [contenteditable]");
  };
  const guarded = Object.entries(handlers).map(([name, handler]) => [
    name,
    (_: undefined, event: KeyboardEvent) => applies(event) && handler(undefined, event),
  ]);
  useShortcuts(Object.fromEntries(guarded));
}

/** For an element that goes while the focus is in it: gives the focus back to what had it before, else to the viewer. */
export function useFocusReturn(element: RefObject<Element | null>): void {
  const { shadowRoot } = useShadowRoot();
  const [opener] = useState(shadowRoot?.activeElement);
  useLayoutEffect(() => {
    const leaving = element.current;
    return () => {
      if (!leaving?.contains(shadowRoot?.activeElement ?? null)) return;
      // After the element has gone, and unless what replaces it has taken the focus.
      queueMicrotask(() => {
        const target = opener?.isConnected ? opener : shadowRoot?.querySelector(".qv-ny-viewer");
        if (!shadowRoot?.activeElement && target instanceof HTMLElement)
          target.focus({ preventScroll: true });
      });
    };
  }, [element, opener, shadowRoot]);
}

/** Calls `onOutside` at a press outside the element, in the viewer or in its page. */
export function useClickOutside(
  element: RefObject<Element | null>,
  active: boolean,
  onOutside: () => void,
): void {
  const onPress = useEffectEvent((event: Event) => {
    if (element.current && !event.composedPath().includes(element.current)) onOutside();
  });
  useEffect(() => {
    if (!active) return;
    const listener = (event: Event) => onPress(event);
    window.addEventListener("pointerdown", listener, true);
    return () => window.removeEventListener("pointerdown", listener, true);
  }, [active]);
}
