import { type FocusEvent, type ReactNode, useId, useLayoutEffect, useRef } from "react";
import { classNames } from "#base/class-names";
import { keepBeside } from "#base/layers";
import type { ColumnDefinition } from "../model/columns.ts";
import { DATE_TIME_FORMAT, withoutLineEnd } from "../model/value-rules.ts";
import { type CellDraft, matchChoice } from "./cell-draft.ts";
import { DatePicker } from "./date-picker.tsx";
import type { GridStore } from "./grid-store.ts";

interface Props {
  readonly grid: GridStore;
  readonly draft: CellDraft;
  readonly definition: ColumnDefinition;
  readonly hasPicker: boolean;
}

/** A text field over a cell, with the cell's options or its date picker beside it. The grid handles its keys. */
export function CellEditor({ grid, draft, definition, hasPicker }: Props) {
  const { choices, dateFormat, expressionType } = definition;
  const field = useRef<HTMLTextAreaElement>(null);
  const listId = useId();
  useLayoutEffect(() => {
    const element = field.current;
    element?.focus();
    // Typing replaces an option or a date, and continues a text.
    element?.setSelectionRange(choices || hasPicker ? 0 : element.value.length, element.value.length);
  }, [choices, hasPicker]);

  const finish = (edit: Partial<CellDraft>) => {
    grid.editDraft(edit);
    grid.select({ row: draft.row, col: draft.col });
  };
  // While the whole window is inactive, the field remains its document's active element.
  const leave = ({ currentTarget, relatedTarget }: FocusEvent) => {
    const { activeElement } = currentTarget.getRootNode() as ShadowRoot;
    if (!currentTarget.contains(relatedTarget ?? activeElement)) grid.commitDraft();
  };
  const listProps = choices && {
    role: "combobox",
    "aria-expanded": true,
    "aria-controls": listId,
    "aria-activedescendant": draft.choice === undefined ? undefined : listId + choices.indexOf(draft.choice),
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: notices when the focus leaves its controls
    <div className="cell-editor" onBlur={leave}>
      <textarea
        ref={field}
        className={classNames(expressionType === "input-operator" && "invisible")}
        aria-label={expressionType === "input-operator" ? "Operator" : "Value"}
        rows={1}
        spellCheck={false}
        value={draft.text}
        onChange={({ target }) => {
          const text = withoutLineEnd(target.value);
          grid.editDraft({ text, choice: matchChoice(choices, text) });
        }}
        {...listProps}
      />
      {choices && (
        <Panel className="qv-dropdown__menu cell-options">
          <Options id={listId} choices={choices} draft={draft} onChoose={(choice) => finish({ choice })} />
        </Panel>
      )}
      {hasPicker && (
        <Panel className="dgDatepickerHolder">
          <DatePicker
            value={draft.text}
            hasTime={dateFormat === DATE_TIME_FORMAT}
            onChange={(text) => grid.editDraft({ text })}
            onDone={(text) => finish({ text })}
          />
        </Panel>
      )}
    </div>
  );
}

/** In the top layer, where the grid doesn't clip it; above the cell if there is no room below. */
const Panel = ({ className, children }: { readonly className: string; readonly children: ReactNode }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus in the text field
  <div
    ref={showPanel}
    className={className}
    popover="manual"
    title=""
    onMouseDown={(event) => event.target instanceof HTMLSelectElement || event.preventDefault()}
  >
    {children}
  </div>
);

function showPanel(panel: HTMLDivElement): () => void {
  panel.showPopover();
  return keepBeside(panel.closest("td") ?? panel, panel, ["bottom-start", "top-start"]);
}

interface OptionsProps {
  readonly id: string;
  readonly choices: readonly string[];
  readonly draft: CellDraft;
  onChoose(choice: string): void;
}

/** Always lists all options, with the typed text in bold. */
const Options = ({ id, choices, draft, onChoose }: OptionsProps) => (
  <div id={id} role="listbox" aria-label="Options">
    {choices.map((choice, index) => {
      const start = draft.text === "" ? -1 : choice.toLowerCase().indexOf(draft.text.toLowerCase());
      const end = start + draft.text.length;
      const isActive = choice === draft.choice;
      return (
        // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the focus and its keys
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: stored options may repeat
          key={index}
          ref={isActive ? reveal : undefined}
          id={id + index}
          role="option"
          aria-selected={isActive}
          className={classNames(isActive && "highlighted")}
          onClick={() => onChoose(choice)}
        >
          {start < 0 ? (
            choice
          ) : (
            <>
              {choice.slice(0, start)}
              <b>{choice.slice(start, end)}</b>
              {choice.slice(end)}
            </>
          )}
        </div>
      );
    })}
  </div>
);

function reveal(option: HTMLDivElement | null): void {
  option?.scrollIntoView({ block: "nearest" });
}
