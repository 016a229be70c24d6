import {
  ArrowDownIcon,
  ArrowUpIcon,
  CaretDownIcon,
  CaretUpIcon,
  PlusIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from "react";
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
import { Question } from "./question.tsx";

export interface Column<Item> {
  readonly title: string;
  show(item: Item): ReactNode;
  /** With it, the column's head puts the list in order. */
  readonly compare?: Compare<Item>;
}

interface Props<Item> {
  /** What the entries are called, such as "Groups". */
  readonly label: string;
  readonly list: EditedList<Item>;
  readonly columns: readonly Column<Item>[];
  /** Whether users put the entries in order one by one. */
  readonly isOrdered?: boolean;
  /** What to ask before an entry goes, and the verb that goes ahead. */
  readonly removal?: { readonly text: string; readonly yes: string };
  /** Stands above the entries, such as a field that finds new ones. */
  readonly children?: ReactNode;
  /** Stands in place of the details while no entry is selected. */
  readonly hint: string;
  /** Makes what "Add" appends. Without it there is no such button. */
  create?(): Item;
  /** Shows the selected entry and changes it. */
  details(item: Item, onChange: (item: Item) => void): ReactNode;
  onChange(list: EditedList<Item>): void;
}

/** Entries in a table, with the details of the selected one beside it. */
export function ListEditor<Item>(props: Props<Item>) {
  const { label, list, columns, isOrdered, removal, children, hint, create, details, onChange } = props;
  const { items, selected } = list;
  const id = useId();
  const entries = useRef<HTMLElement>(null);
  const rows = useRef<HTMLTableSectionElement>(null);
  const detailsArea = useRef<HTMLElement>(null);
  const [isAsking, setAsking] = useState(false);
  /** Where the focus goes once the list is drawn anew. */
  const nextFocus = useRef<"row" | "details">(undefined);

  useLayoutEffect(() => {
    const target = nextFocus.current;
    nextFocus.current = undefined;
    if (!target) return;
    const row = rows.current?.rows[selected];
    row?.scrollIntoView({ block: "nearest" });
    const place = target === "details" && detailsArea.current?.querySelector("input, select, textarea");
    const next = place || row || entries.current?.querySelector("input, button");
    (next as HTMLElement | undefined)?.focus();
  });

  const change = (next: EditedList<Item>, focus?: "row" | "details") => {
    setAsking(false);
    nextFocus.current = focus;
    onChange(next);
  };
  const remove = () => {
    if (removal && !isAsking) setAsking(true);
    else change(removeItem(list), "row");
  };
  const press = (event: KeyboardEvent<HTMLTableRowElement>) => {
    // A field in a row has its own keys.
    if (event.target !== event.currentTarget) return;
    const places = { ArrowUp: selected - 1, ArrowDown: selected + 1, Home: 0, End: items.length - 1 };
    const next = places[event.key as keyof typeof places];
    if (event.key === "Delete") remove();
    else if (next === undefined) return;
    else if (event.altKey && isOrdered) change(moveItem(list, next < selected ? -1 : 1), "row");
    else rows.current?.rows[next]?.focus();
    event.preventDefault();
  };
  const item = items[selected];
  return (
    <div className="list-editor">
      <section ref={entries} className="list-editor-entries" aria-labelledby={id}>
        <header>
          <h3 id={id}>{label}</h3>
          {create && (
            <Tool label="Add" onUse={() => change(addItem(list, create()), "details")}>
              <PlusIcon size={16} />
            </Tool>
          )}
          {isOrdered && (
            <>
              <Tool label="Move up" isOff={!canMove(list, -1)} onUse={() => change(moveItem(list, -1))}>
                <ArrowUpIcon size={16} />
              </Tool>
              <Tool label="Move down" isOff={!canMove(list, 1)} onUse={() => change(moveItem(list, 1))}>
                <ArrowDownIcon size={16} />
              </Tool>
            </>
          )}
          <Tool label={removal?.yes ?? "Remove"} isOff={item === undefined} onUse={remove}>
            <TrashIcon size={16} />
          </Tool>
        </header>
        {children}
        {isAsking && removal && <Question {...removal} onYes={remove} onNo={() => setAsking(false)} />}
        {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows can be selected */}
        <table className="grid" role="grid" aria-labelledby={id}>
          <thead>
            <tr>
              {columns.map((column) => (
                <Head key={column.title} column={column} list={list} onSort={change} />
              ))}
            </tr>
          </thead>
          <tbody ref={rows}>
            {items.map((each, index) => (
              <tr
                // biome-ignore lint/suspicious/noArrayIndexKey: entries have no names of their own
                key={index}
                tabIndex={index === Math.max(selected, 0) ? 0 : -1}
                aria-selected={index === selected}
                onFocus={() => index !== selected && change({ items, selected: index })}
                onKeyDown={press}
              >
                {columns.map(({ title, show }) => (
                  <td key={title}>{show(each)}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </section>
      <section ref={detailsArea} className="list-editor-details">
        {item === undefined ? (
          <p className="list-editor-hint">{hint}</p>
        ) : (
          details(item, (next) => onChange(replaceItem(list, next)))
        )}
      </section>
    </div>
  );
}

interface ToolProps {
  readonly label: string;
  readonly isOff?: boolean;
  readonly children: ReactNode;
  onUse(): void;
}

/** Keeps the focus also when it can't be used any more, such as at the end of a move. */
const Tool = ({ label, isOff = false, children, onUse }: ToolProps) => (
  <button
    type="button"
    className="list-editor-tool"
    aria-label={label}
    aria-disabled={isOff}
    data-hint={label}
    onClick={() => !isOff && onUse()}
  >
    {children}
  </button>
);

interface HeadProps<Item> {
  readonly column: Column<Item>;
  readonly list: EditedList<Item>;
  onSort(list: EditedList<Item>): void;
}

function Head<Item>({ column: { title, compare }, list, onSort }: HeadProps<Item>) {
  if (!compare) return <th>{title}</th>;
  const order = orderOf(list.items, compare);
  return (
    <th aria-sort={order}>
      <button type="button" onClick={() => onSort(sortItems(list, compare))}>
        {title}
        {order === "ascending" && <CaretUpIcon size={12} />}
        {order === "descending" && <CaretDownIcon size={12} />}
      </button>
    </th>
  );
}
