import type { KeyboardEvent } from "react";
import { classNames } from "#base/class-names";
import { inlineKey } from "#base/keys";

interface Tab<Id extends string> {
  readonly id: Id;
  readonly title: string;
  /** The accessible name, if it isn't the title. */
  readonly label?: string | undefined;
  readonly isDisabled?: boolean;
  /** Not listed unless it is the active tab. */
  readonly isHidden?: boolean;
}

interface Props<Id extends string> {
  readonly tabs: readonly Tab<Id>[];
  readonly active: Id;
  readonly label: string;
  /** The `id` attribute of every tab, for hosts' stylesheets. */
  readonly tabElementId?: string;
  onChange(id: Id): void;
}

const arrowSteps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

/** A single tab stop; the arrow keys move between the enabled tabs. */
export function TabStrip<Id extends string>({ tabs, active, label, tabElementId, onChange }: Props<Id>) {
  const visible = tabs.filter(({ id, isHidden }) => !isHidden || id === active);
  const enabled = visible.filter(({ isDisabled }) => !isDisabled);
  const handleKey = (event: KeyboardEvent<HTMLElement>) => {
    const step = arrowSteps[inlineKey(event)];
    const next = step && enabled.at((enabled.findIndex(({ id }) => id === active) + step) % enabled.length);
    if (!next) return;
    onChange(next.id);
    event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]")[visible.indexOf(next)]?.focus();
  };
  return (
    <div className="tabs tabs-header" role="tablist" aria-label={label} onKeyDown={handleKey}>
      {visible.map(({ id, title, label, isDisabled }) => (
        <button
          key={id}
          id={tabElementId}
          type="button"
          role="tab"
          className={classNames(id === active && "active", isDisabled && "disabled")}
          aria-label={label}
          aria-selected={id === active}
          disabled={isDisabled}
          tabIndex={id === active ? 0 : -1}
          onClick={() => onChange(id)}
        >
          {title}
        </button>
      ))}
    </div>
  );
}
