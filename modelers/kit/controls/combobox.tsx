import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from "react";
import { classNames } from "#base/class-names";
import { keepBeside } from "#base/layers";
import { textMatcher } from "#base/names";
import { findTypedOption } from "#base/typed-option";
import type { GlyphName } from "#modelers/icons";
import { Icon } from "../icons/icon.tsx";
import type { Option } from "./select.tsx";

interface Props {
  readonly id?: string;
  readonly label?: string;
  readonly value: string;
  readonly options: readonly Option[];
  readonly placeholder?: string;
  /** Shown before each option. */
  readonly optionIcon?: GlyphName;
  /** Shown in the menu while there are no options. */
  readonly emptyText: string;
  /** Typed text counts also when it matches no option: on Enter, and when the field is left. */
  readonly allowsCustomValue?: boolean;
  readonly isBusy?: boolean;
  readonly isInvalid?: boolean;
  /** Further class names, which a host's stylesheet may use. */
  readonly classes?: Readonly<Record<"field" | "menu" | "item", string>>;
  /** Shown above the options; it can't be chosen. */
  readonly disabledOption?: string | undefined;
  onOpen?(): void;
  onBlur?(): void;
  onSelect(value: string): void;
  /** Called for each edit of the text, for a field whose options are only suggestions. */
  onType?(text: string): void;
}

/** The state of the open menu. */
interface Menu {
  /** The search text; `undefined` while the selected option is shown. */
  readonly text?: string;
  /** The value of the option that the arrow keys have reached. The options can change while the menu is open. */
  readonly reached?: string | undefined;
}

/** A dropdown for long lists; typing filters the options. A whole name that is typed counts also without Enter. */
export function Combobox(props: Props) {
  const {
    id,
    label,
    value,
    options,
    placeholder,
    optionIcon,
    emptyText,
    allowsCustomValue,
    isBusy,
    classes,
    onSelect,
  } = props;
  const listId = useId();
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<Menu>();
  const isOpen = menu !== undefined;
  const shown = options.find((option) => option.value === value)?.label ?? value;
  const search = menu?.text?.trim() ?? "";
  const isFound = textMatcher(search);
  const matches = options.filter(({ label }) => isFound(label));
  const reached = matches.find((option) => option.value === (menu?.reached ?? value));
  const typed = allowsCustomValue ? undefined : findTypedOption(matches, search, ({ label }) => label);
  const active = menu && (menu.reached === undefined && menu.text !== undefined ? typed : reached);

  useLayoutEffect(() => {
    if (isOpen && field.current && list.current) return showMenu(list.current, field.current);
  }, [isOpen]);
  useLayoutEffect(() => {
    list.current?.querySelector(".highlighted")?.scrollIntoView({ block: "nearest" });
  });

  const open = () => {
    if (isOpen) return;
    setMenu({});
    field.current?.select();
    props.onOpen?.();
  };
  const select = (next: string) => {
    setMenu(undefined);
    onSelect(next);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey) return;
    const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };
    const step = steps[event.key];
    if (step !== undefined && menu) {
      const next = (active ? matches.indexOf(active) : -1) + step;
      setMenu({ ...menu, reached: matches[Math.max(0, Math.min(next, matches.length - 1))]?.value });
    } else if (event.key === "Enter" && active) select(active.value);
    else if (event.key === "Enter" && allowsCustomValue && menu?.text?.trim()) select(menu.text.trim());
    else if (event.key === "Enter" || step !== undefined) open();
    else if (event.key === "Escape" && isOpen) setMenu(undefined);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <span className={classNames("qv-dropdown qv-select-dropdown", isOpen && "qv-dropdown--is-active")}>
      <input
        ref={field}
        id={id}
        className={classNames(
          "form-control qv-select",
          isOpen && "qv-select--is-active",
          props.isInvalid && "qv-select_error",
          classes?.field,
        )}
        role="combobox"
        aria-label={label}
        aria-busy={isBusy}
        aria-invalid={props.isInvalid}
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-autocomplete="list"
        aria-activedescendant={active && listId + matches.indexOf(active)}
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        value={menu?.text ?? shown}
        onClick={open}
        onBlur={() => {
          const isNamed = active?.label.toLowerCase() === search.toLowerCase() && active.label !== shown;
          const whole = allowsCustomValue ? search : isNamed ? active?.value : "";
          if (whole && whole !== value) select(whole);
          else setMenu(undefined);
          props.onBlur?.();
        }}
        onKeyDown={handleKey}
        onChange={({ target: { value: text } }) => {
          setMenu({ text });
          props.onType?.(text);
        }}
      />
      <Icon name={isBusy ? "spinner" : isOpen ? "canvas_caret_up" : "canvas_caret_down"} />
      {isOpen && (
        <div
          ref={list}
          id={listId}
          className={classNames("qv-dropdown__menu", classes?.menu)}
          popover="manual"
          role="listbox"
          aria-label={label ?? "Options"}
          // The focus stays in the field.
          onMouseDown={(event) => event.preventDefault()}
        >
          {props.disabledOption && <div className="qv-dropdown__empty">{props.disabledOption}</div>}
          {matches.map((option, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the focus and its keys
            <div
              key={option.value}
              id={listId + index}
              role="option"
              aria-selected={option.value === value}
              className={classNames(
                "qv-dropdown__item",
                option.value === value && "qv-dropdown__item_selected",
                option === active && "highlighted",
                classes?.item,
              )}
              title={option.label}
              onClick={() => select(option.value)}
            >
              {optionIcon && <Icon name={optionIcon} />}
              {option.label}
            </div>
          ))}
          {matches.length === 0 && (
            <div className="qv-dropdown__empty">
              {search && !allowsCustomValue ? "No matches" : emptyText}
            </div>
          )}
        </div>
      )}
    </span>
  );
}

/** Shows the menu in the top layer, below the field if there is room and above it otherwise. */
function showMenu(list: HTMLElement, field: HTMLElement): () => void {
  list.classList.toggle("qv-dropdown__menu_min", list.childElementCount < 2);
  list.showPopover();
  return keepBeside(field, list, ["bottom-start", "top-start"], {
    gap: 4,
    onPlaced: (placement) => list.classList.toggle("qv-dropdown__menu_up", placement === "top-start"),
  });
}
