import { CaretDownIcon, CaretUpIcon, CircleNotchIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from "react";
import type { Option } from "./select.tsx";

interface Props {
  readonly id?: string;
  readonly label?: string;
  /** Of the chosen option. */
  readonly value: string;
  readonly options: readonly Option[];
  readonly placeholder?: string;
  /** What the list says when it has nothing to offer. */
  readonly note: string;
  /** Any text that is typed can be chosen. */
  readonly isFree?: boolean;
  readonly isBusy?: boolean;
  onChoose(value: string): void;
}

/** What shows while the list is open. */
interface Menu {
  /** What was typed; nothing while the chosen option shows. */
  readonly text?: string;
  /** The place of the option that Enter chooses; -1 for none. */
  readonly active: number;
}

/** A choice from a list that may be long: what is typed finds the options that hold it. */
export function Combobox(props: Props) {
  const { id, label, value, options, placeholder, note, isFree = false, isBusy = false, onChoose } = props;
  const listId = useId();
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<Menu>();
  const isOpen = menu !== undefined;
  const search = menu?.text?.trim().toLowerCase() ?? "";
  const found = options.filter((option) => option.label.toLowerCase().includes(search));
  const active = found[menu?.active ?? -1];

  useLayoutEffect(() => {
    if (!isOpen || !field.current || !list.current) return;
    return showBeside(list.current, field.current, () => setMenu(undefined));
  }, [isOpen]);
  useLayoutEffect(() => {
    list.current?.querySelector(".highlighted")?.scrollIntoView({ block: "nearest" });
  });

  const open = () => {
    if (isOpen) return;
    setMenu({ active: options.findIndex((option) => option.value === value) });
    field.current?.select();
  };
  const choose = (next: string) => {
    setMenu(undefined);
    onChoose(next);
  };
  const press = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };
    const step = steps[event.key];
    if (step !== undefined && menu) {
      setMenu({ ...menu, active: Math.max(0, Math.min(menu.active + step, found.length - 1)) });
    } else if (event.key === "Enter" && active) choose(active.value);
    else if (event.key === "Enter" && isFree && menu?.text?.trim()) choose(menu.text.trim());
    else if (event.key === "Enter" || step !== undefined) open();
    else if (event.key === "Escape" && isOpen) setMenu(undefined);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  const EndIcon = isBusy ? CircleNotchIcon : isOpen ? CaretUpIcon : CaretDownIcon;
  return (
    <span className="qv-dropdown">
      <input
        ref={field}
        id={id}
        className="form-control"
        role="combobox"
        aria-label={label}
        aria-busy={isBusy}
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-autocomplete="list"
        aria-activedescendant={active && listId + found.indexOf(active)}
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        value={menu?.text ?? options.find((option) => option.value === value)?.label ?? value}
        onClick={open}
        onBlur={() => setMenu(undefined)}
        onKeyDown={press}
        onChange={(event) => setMenu({ text: event.target.value, active: isFree ? -1 : 0 })}
      />
      <EndIcon size={14} className={isBusy ? "busy" : undefined} />
      {isOpen && (
        <div
          ref={list}
          id={listId}
          className="qv-dropdown-menu"
          popover="manual"
          role="listbox"
          aria-label={label ?? "Options"}
          // The focus stays in the field.
          onMouseDown={(event) => event.preventDefault()}
        >
          {found.map((option, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the focus and its keys
            <div
              key={option.value}
              id={listId + index}
              role="option"
              aria-selected={option.value === value}
              className={option === active ? "highlighted" : undefined}
              title={option.label}
              onClick={() => choose(option.value)}
            >
              {option.label}
            </div>
          ))}
          {found.length === 0 && <div className="note">{search && !isFree ? "Nothing matches" : note}</div>}
        </div>
      )}
    </span>
  );
}

const gap = 4;

/** Opens the list above everything, where there is more room: below the field or above it. */
function showBeside(list: HTMLElement, field: HTMLElement, close: () => void): () => void {
  const { left, top, bottom, width } = field.getBoundingClientRect();
  const below = innerHeight - bottom;
  const isBelow = below > 240 || below > top;
  list.style.left = `${left}px`;
  list.style.minWidth = `${width}px`;
  list.style.maxHeight = `${Math.min(320, (isBelow ? below : top) - 3 * gap)}px`;
  list.style.top = isBelow ? `${bottom + gap}px` : "auto";
  list.style.bottom = isBelow ? "auto" : `${innerHeight - top + gap}px`;
  list.showPopover();
  const end = new AbortController();
  // The list would stay behind when the field moves.
  const follow = (event: Event) => event.composedPath()[0] !== list && close();
  addEventListener("scroll", follow, { capture: true, signal: end.signal });
  addEventListener("resize", close, { signal: end.signal });
  return () => end.abort();
}
