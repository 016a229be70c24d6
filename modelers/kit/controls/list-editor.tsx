import {
  type FocusEvent,
  Fragment,
  type KeyboardEvent,
  memo,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { isDeletion } from "#base/keys";
import { RowKeys } from "#base/row-keys";
import { modelerClass } from "../class-names.ts";
import { Icon } from "../icons/icon.tsx";
import { Confirmation, type ConfirmationTexts } from "./confirmation.tsx";
import {
  addItem,
  type Compare,
  canMove,
  type EditedList,
  moveItem,
  orderOf,
  removeItem,
  replaceItem,
  sortItems,
} from "./edited-list.ts";
import { IconButton } from "./icon-button.tsx";

export interface Column<Item> {
  readonly title: string;
  render(item: Item, index: number): ReactNode;
  /** Makes the column sortable. */
  readonly compare?: Compare<Item>;
}

interface Props<Item> {
  /** The heading, such as "Groups". */
  readonly label: string;
  readonly list: EditedList<Item>;
  readonly columns: readonly Column<Item>[];
  /** Adds the buttons that move an item up and down. */
  readonly isReorderable?: boolean;
  /** Omits "Add" and "Remove". */
  readonly isFixed?: boolean;
  /** Replaces what "Add" does, for items that need input before they exist. */
  onAdd?(): void;
  readonly confirmRemoval?: ConfirmationTexts;
  /** Shown above the table, such as a search field. */
  readonly children?: ReactNode;
  /** Shown instead of the details while no item is selected; without details, below an empty table. */
  readonly emptyText: string;
  /** Creates the item that "Add" appends. Without it there is no such button. */
  create?(): Item;
  /** Asked before adding, removing or selecting another item. Whoever answers false tells the user why. */
  allowAdding?(): boolean;
  allowRemoving?(item: Item): boolean;
  allowLeaving?(item: Item): boolean;
  /** The form for the selected item, which has its own state. Without it the table takes the whole width. */
  renderDetails?(item: Item, onChange: (item: Item) => void): ReactNode;
  onChange(list: EditedList<Item>): void;
}

/** A table of items, with a form for the selected one beside it. */
export function ListEditor<Item>(props: Props<Item>) {
  const {
    label,
    list,
    columns,
    isReorderable,
    isFixed,
    confirmRemoval,
    children,
    emptyText,
    create,
    allowAdding = () => true,
    allowRemoving = () => true,
    allowLeaving = () => true,
    renderDetails,
    onChange,
  } = props;
  const { items, selected } = list;
  const item = items[selected];
  const [rowKeys] = useState(() => new RowKeys<Item>());
  const keys = rowKeys.of(items);
  const id = useId();
  const entries = useRef<HTMLElement>(null);
  const rows = useRef<HTMLTableSectionElement>(null);
  const detailsArea = useRef<HTMLElement>(null);
  const [isConfirming, setConfirming] = useState(false);
  /** What to focus after the next render. */
  const nextFocus = useRef<"row" | "details">(undefined);

  useLayoutEffect(() => {
    rows.current?.rows[selected]?.scrollIntoView({ block: "nearest" });
  }, [selected]);
  useLayoutEffect(() => {
    const target = nextFocus.current;
    nextFocus.current = undefined;
    if (!target) return;
    const row = rows.current?.rows[selected];
    const fields = detailsArea.current ?? row;
    const firstField = target === "details" && fields?.querySelector("input, select, textarea");
    const next = firstField || row || entries.current?.querySelector("input, button");
    (next as HTMLElement | undefined)?.focus();
  });

  const change = (next: EditedList<Item>, focus?: "row" | "details") => {
    setConfirming(false);
    nextFocus.current = focus;
    onChange(next);
  };
  const add = create ? () => allowAdding() && change(addItem(list, create()), "details") : props.onAdd;
  const remove = () => {
    if (isFixed || item === undefined || !allowRemoving(item)) return;
    if (confirmRemoval && !isConfirming) setConfirming(true);
    else change(removeItem(list), "row");
  };
  const selectFocused = ({ target }: FocusEvent) => {
    const index = target.closest("tr")?.sectionRowIndex ?? selected;
    if (index === selected) return;
    if (item === undefined || allowLeaving(item)) change({ items, selected: index });
    else rows.current?.rows[selected]?.focus();
  };
  const handleKey = (event: KeyboardEvent) => {
    // A field in a row has its own keys.
    if (!(event.target instanceof HTMLTableRowElement)) return;
    const targets = { ArrowUp: selected - 1, ArrowDown: selected + 1, Home: 0, End: items.length - 1 };
    const next = targets[event.key as keyof typeof targets];
    if (isDeletion(event)) remove();
    else if (next === undefined) return;
    else if (event.altKey && isReorderable) change(moveItem(list, next < selected ? -1 : 1), "row");
    else rows.current?.rows[next]?.focus();
    event.preventDefault();
  };
  return (
    <div className="list-editor">
      <section ref={entries} className="list-editor-entries" aria-labelledby={id}>
        <header>
          <h3 id={id}>{label}</h3>
          <ListButtons
            list={list}
            isReorderable={isReorderable}
            removeLabel={confirmRemoval?.confirmLabel}
            onAdd={isFixed ? undefined : add}
            onRemove={isFixed ? undefined : remove}
            onChange={change}
          />
        </header>
        {children}
        {isConfirming && confirmRemoval && (
          <Confirmation {...confirmRemoval} onConfirm={remove} onCancel={() => setConfirming(false)} />
        )}
        {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows can be selected */}
        <table className="grid qv-ui-grid" role="grid" aria-labelledby={id}>
          <thead>
            <tr>
              {columns.map((column) => (
                <ColumnHeader key={column.title} column={column} list={list} onSort={change} />
              ))}
            </tr>
          </thead>
          <tbody ref={rows} onFocus={selectFocused} onKeyDown={handleKey}>
            {items.map((each, index) => (
              <MemoizedRow
                key={keys[index]}
                item={each}
                index={index}
                columns={columns}
                isSelected={index === selected}
                isTabStop={index === Math.max(selected, 0)}
              />
            ))}
          </tbody>
        </table>
        {!renderDetails && items.length === 0 && (
          <p className="list-editor-empty no-data-available">{emptyText}</p>
        )}
      </section>
      {renderDetails && (
        <section ref={detailsArea} className="list-editor-details">
          {item === undefined ? (
            <p className="list-editor-empty">{emptyText}</p>
          ) : (
            <Fragment key={keys[selected]}>
              {renderDetails(item, (next) => onChange(replaceItem(list, next)))}
            </Fragment>
          )}
        </section>
      )}
    </div>
  );
}

interface ListButtonsProps<Item> {
  readonly list: EditedList<Item>;
  readonly isReorderable: boolean | undefined;
  readonly removeLabel: string | undefined;
  readonly onAdd: (() => void) | undefined;
  readonly onRemove: (() => void) | undefined;
  onChange(list: EditedList<Item>): void;
}

function ListButtons<Item>(props: ListButtonsProps<Item>) {
  const { list, isReorderable, removeLabel = "Remove", onAdd, onRemove, onChange } = props;
  return (
    <div className="grid-controls">
      {onAdd && (
        <IconButton
          label="Add"
          onClick={onAdd}
          icon="grid_add"
          className={list.items.length === 0 ? "no-data-add-btn" : undefined}
        />
      )}
      {isReorderable && (
        <>
          <IconButton
            label="Move up"
            isDisabled={!canMove(list, -1)}
            onClick={() => onChange(moveItem(list, -1))}
            icon="grid_move_up"
          />
          <IconButton
            label="Move down"
            isDisabled={!canMove(list, 1)}
            onClick={() => onChange(moveItem(list, 1))}
            icon="grid_move_down"
          />
        </>
      )}
      {onRemove && (
        <IconButton
          label={removeLabel}
          isDisabled={list.items[list.selected] === undefined}
          onClick={onRemove}
          icon="grid_minus"
        />
      )}
    </div>
  );
}

interface RowProps<Item> {
  readonly item: Item;
  readonly index: number;
  readonly columns: readonly Column<Item>[];
  readonly isSelected: boolean;
  readonly isTabStop: boolean;
}

const Row = <Item,>({ item, index, columns, isSelected, isTabStop }: RowProps<Item>) => (
  <tr tabIndex={isTabStop ? 0 : -1} aria-selected={isSelected}>
    {columns.map(({ title, render }) => (
      <td key={title} className={modelerClass("grid-cell")}>
        {render(item, index)}
      </td>
    ))}
  </tr>
);

/** An edit renders only its own row, as long as `columns` is the same array. */
const MemoizedRow = memo(Row) as typeof Row;

interface ColumnHeaderProps<Item> {
  readonly column: Column<Item>;
  readonly list: EditedList<Item>;
  onSort(list: EditedList<Item>): void;
}

function ColumnHeader<Item>({ column: { title, compare }, list, onSort }: ColumnHeaderProps<Item>) {
  if (!compare) return <th>{title}</th>;
  const order = orderOf(list.items, compare);
  return (
    <th aria-sort={order}>
      <button type="button" onClick={() => onSort(sortItems(list, compare))}>
        {title}
        {order === "ascending" && <Icon name="canvas_caret_up" />}
        {order === "descending" && <Icon name="canvas_caret_down" />}
      </button>
    </th>
  );
}
