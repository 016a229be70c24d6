/*
 * Builds the popup editor for one kind of listeners. Its draft holds the rows, the selected index
 * and, while a listener is being configured, a `configView`, whose presence alone decides whether
 * the form shows the table or the configuration. Edits go out as new drafts through `onChange`,
 * and a draft sent without `configView` leads back to the table. Saving and leaving the
 * configuration share one check, which on failure supplies both the message and a draft that opens
 * the incomplete listener.
 */
import { useLayoutEffect, useRef } from "react";
import { classNames } from "#base/class-names";
import { type JsonRecord, readText } from "#base/json";
import { type FormProps, type PopupEdit, popupEditor } from "#modelers/frame";
import { type Column, Icon, IconButton, ListEditor, Select } from "#modelers/kit";
import { listValue, type Rows } from "../lists/list-value.ts";
import { firstGroupInUse, ListenerActions, ListenerGroups } from "./listener-groups.tsx";
import { FieldList } from "./listener-inputs.tsx";
import {
  incompleteGroups,
  type ListenerGroup,
  type ListenerKind,
  type ListenerTrigger,
  newListener,
  readListener,
} from "./listener-record.ts";
import { incompleteListenerMessage } from "./mail-info.ts";

interface Draft extends Rows {
  /** Present while the selected listener's configuration is shown in place of the table. */
  readonly configView?: {
    /**
     * A single value, so at most one group is expanded at a time.
     */
    readonly expanded: ListenerGroup | undefined;
    /**
     * Off when "Configure" opens the view, on after a failed check. It then stays on while groups
     * are expanded or edited, because those changes spread the old `configView`.
     */
    readonly showsErrors: boolean;
  };
}

type Props = FormProps<Draft> & { readonly kind: ListenerKind };

/** The popup of one kind of listeners. */
export function listenersPopup(kind: ListenerKind, className: string): PopupEdit {
  const { read, write, merge } = listValue({
    ...kind,
    // `write` compares the draft with rows read in this same way, so a derived `implementation`
    // alone doesn't count as an edit.
    readRow: (listener) => readListener(listener, kind.scriptClass),
  });
  return popupEditor<Draft>({
    className,
    read,
    // The check returns `undefined` when all listeners are complete, and only then does the list's
    // own `write` run.
    write: (draft, entry) => mandatoryFieldsValidation(draft) ?? write(draft, entry),
    merge,
    // biome-ignore lint/correctness/noComponentHookFactories: created once for each editor, not in a render
    Form: (props) => <ListenersForm kind={kind} {...props} />,
  });
}

/** For the first incomplete listener: the error, and a draft that shows what it lacks. */
function mandatoryFieldsValidation({ items }: Rows): { error: string; draft: Draft } | undefined {
  for (const [selected, listener] of items.entries()) {
    // With both groups incomplete, the mail comes first, as `incompleteGroups` lists it before the
    // event type.
    const [expanded] = incompleteGroups(listener);
    if (expanded) {
      const draft = { items, selected, configView: { expanded, showsErrors: true } };
      return { error: incompleteListenerMessage, draft };
    }
  }
  return undefined;
}

function ListenersForm(props: Props) {
  const container = useRef<HTMLDivElement>(null);
  const isConfigView = props.draft.configView !== undefined;
  // Depends on the kind of view only, so typing or expanding another group doesn't move the focus.
  useLayoutEffect(() => {
    // The control that had the focus went with the other view.
    const target = isConfigView ? "[aria-expanded=true]" : "[aria-selected=true]";
    container.current?.querySelector<HTMLElement>(target)?.focus();
  }, [isConfigView]);
  return (
    <div
      ref={container}
      id="listenerContainer"
      className={classNames(
        "listener-ui-container listener-ui-view",
        isConfigView ? "listener-ui-view-change listener-ui-details-view" : "listener-ui-grid-view",
      )}
    >
      {isConfigView ? <ConfigView {...props} /> : <GridView {...props} />}
    </div>
  );
}

function GridView({ kind, draft, onChange }: Props) {
  const { items } = draft;
  const openConfigDetails = (listener: JsonRecord, selected: number) => {
    const configView = { expanded: firstGroupInUse(listener) ?? "expressionGroup", showsErrors: false };
    onChange({ items, selected, configView });
  };
  const triggerColumn = ({ member, title, values }: ListenerTrigger): Column<JsonRecord> => ({
    title,
    // Changing a trigger also selects its row. `with` copies the array and keeps the other row
    // objects, by whose identity `merge` recognizes untouched rows.
    render: (listener, selected) => (
      <Select
        label={title}
        value={readText(listener[member])}
        options={values.map((value) => ({ value, label: value }))}
        onChange={(value) =>
          onChange({ items: items.with(selected, { ...listener, [member]: value }), selected })
        }
      />
    ),
  });
  const columns: Column<JsonRecord>[] = [
    ...kind.triggers.map(triggerColumn),
    { title: "Actions", render: (listener) => <ListenerActions listener={listener} /> },
    {
      title: "",
      render: (listener, index) => (
        <IconButton
          label="Configure"
          icon="listener_action_settings"
          onClick={() => openConfigDetails(listener, index)}
        />
      ),
    },
  ];
  return (
    <div className={`listener-grid ${items.length > 0 ? "listeners" : "nolisteners"}`}>
      <ListEditor
        label="Listeners, in the order in which they run"
        list={draft}
        columns={columns}
        isReorderable
        emptyText="There are no listeners yet."
        create={() => newListener(kind)}
        onChange={({ items, selected }) => onChange({ items, selected })}
      />
    </div>
  );
}

function ConfigView({ kind, draft, onChange, onError }: Props) {
  const { items, selected, configView } = draft;
  const row = items[selected];
  // `merge` keeps `configView` but sets `selected` to -1 if others replaced the selected row, and
  // then there is no row to show.
  if (!row || !configView) return null;
  const change = (next: JsonRecord) => onChange({ ...draft, items: items.with(selected, next) });
  const closeConfigDetails = () => {
    // Checks all listeners, not just the one shown, so going back can lead to another listener
    // instead of the table.
    const failure = mandatoryFieldsValidation(draft);
    if (failure) onError(failure.error, failure.draft);
    else onChange({ items, selected });
  };
  // The key on `FieldList` remounts it when a failed check switches to another listener, so no
  // component state carries over.
  return (
    <>
      <header>
        <button type="button" className="btn btn-secondary" onClick={closeConfigDetails}>
          <Icon name="canvas_caret_left" />
          All listeners
        </button>
        <h3>
          Listener {selected + 1} of {items.length}, on{" "}
          {kind.triggers.map(({ member }) => readText(row[member])).join(" to ")}
        </h3>
      </header>
      <ListenerGroups
        {...configView}
        kind={kind}
        row={row}
        onExpand={(expanded) => onChange({ ...draft, configView: { ...configView, expanded } })}
        onChange={change}
      />
      <FieldList key={selected} row={row} onChange={change} />
    </>
  );
}
