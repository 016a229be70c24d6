import { createContext, type ReactNode, type RefObject, useContext, useEffect, useState } from "react";
import { inlineKey } from "#base/keys";

/** The elements between which the arrow keys move the focus. */
const NavigableContext = createContext(new Set<Element>());

export function KeyboardNavigationProvider({ children }: { children: ReactNode }) {
  const [components] = useState(() => new Set<Element>());
  return <NavigableContext value={components}>{children}</NavigableContext>;
}

/** Makes the control in an element reachable by the arrow keys of its container. */
export function useNavigableComponent(
  { id }: { id?: string | number },
  element: RefObject<Element | null>,
): void {
  const components = useContext(NavigableContext);
  // After every render, since a component may show nothing at first.
  useEffect(() => {
    const component = element.current;
    if (!component) return;
    if (id !== undefined) component.id = String(id);
    components.add(component);
    return () => void components.delete(component);
  });
}

const focusable = "button, input, select, [tabindex]";

/** Moves the focus between the navigable components inside an element by the arrow keys, Home and End. */
export function useNavigableContainer(
  name: string,
  element: RefObject<HTMLElement | null>,
  orientation: "horizontal" | "vertical",
): void {
  const components = useContext(NavigableContext);
  useEffect(() => {
    const container = element.current;
    if (!container) return;
    container.dataset.navigation = name;
    const onKeyDown = (event: KeyboardEvent) => {
      const target = event.target as HTMLElement;
      if (target.matches("input, [role=menu] *")) return;
      const controls = [...container.querySelectorAll<HTMLElement>(focusable)].filter((control) =>
        [...components].some((component) => component.contains(control)),
      );
      const next = nextIndex(inlineKey(event), orientation, controls.indexOf(target), controls.length);
      if (next === undefined) return;
      controls[next]?.focus();
      event.preventDefault();
    };
    container.addEventListener("keydown", onKeyDown);
    return () => container.removeEventListener("keydown", onKeyDown);
  });
}

/** Where a key moves in a column of controls, or a row that runs from left to right. The ends wrap around. */
export function nextIndex(key: string, orientation: "horizontal" | "vertical", index: number, count: number) {
  const [back, forth] = orientation === "vertical" ? ["ArrowUp", "ArrowDown"] : ["ArrowLeft", "ArrowRight"];
  if (key === "Home") return 0;
  if (key === "End") return count - 1;
  if (key === back) return (Math.max(index, 0) + count - 1) % count;
  return key === forth ? (index + 1) % count : undefined;
}
