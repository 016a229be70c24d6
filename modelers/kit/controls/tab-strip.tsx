import type { KeyboardEvent } from "react";

interface Props<Id extends string> {
  readonly tabs: readonly { readonly id: Id; readonly title: string }[];
  readonly active: Id;
  readonly label: string;
  onOpen(id: Id): void;
}

/** One stop for the Tab key; the arrows lead from tab to tab. */
export function TabStrip<Id extends string>({ tabs, active, label, onOpen }: Props<Id>) {
  const step = (event: KeyboardEvent<HTMLElement>) => {
    const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };
    const by = steps[event.key];
    if (by === undefined) return;
    const index = tabs.findIndex(({ id }) => id === active);
    const next = tabs[(index + by + tabs.length) % tabs.length];
    if (!next) return;
    onOpen(next.id);
    event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]")[tabs.indexOf(next)]?.focus();
  };
  return (
    <div className="tabs-header" role="tablist" aria-label={label} onKeyDown={step}>
      {tabs.map(({ id, title }) => (
        <button
          key={id}
          type="button"
          role="tab"
          className={id === active ? "active" : undefined}
          aria-selected={id === active}
          tabIndex={id === active ? 0 : -1}
          onClick={() => onOpen(id)}
        >
          {title}
        </button>
      ))}
    </div>
  );
}
