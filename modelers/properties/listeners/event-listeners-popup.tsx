/*
 * Builds the popup that edits a model's event listeners: a list editor over a draft, with a form
 * for the details of one row. An edit in that form passes through `eventListenerChanged`, which
 * rebuilds the stored texts `event` and `implementation` before the row enters the draft. Adding a
 * listener runs the same `write` that the popup gets, so an incomplete mail stops it. A failed run
 * returns a draft with `showsErrors` set, and the form hands that flag down to the mail inputs.
 */
import { useState } from "react";
import { type JsonRecord, readText } from "#base/json";
import { RowKeys } from "#base/row-keys";
import {
  type EditorVariant,
  type FormProps,
  type PropertyPopup,
  popupEditor,
  useEditorVariant,
} from "#modelers/frame";
import { type Column, Combobox, Icon, IconButton, ListEditor } from "#modelers/kit";
import { isTrue } from "#modelers/values";
import { listValue, type Rows } from "../lists/list-value.ts";
import { type RowProps, RowSelect, RowSwitch, RowText, textColumn } from "../lists/row-fields.tsx";
import {
  eventListenerChanged,
  eventListenerRules,
  eventsOf,
  isMailListener,
  newEventListener,
  rethrowKinds,
} from "./event-listener.ts";
import { MailInputs } from "./listener-inputs.tsx";

interface Draft extends Rows {
  /** Set by a failed validation, until another listener is selected. */
  readonly showsErrors?: boolean;
}

const columns: readonly Column<JsonRecord>[] = [
  textColumn("event", "Event"),
  textColumn("implementation", "Implementation"),
  {
    title: "",
    // The icon depends on the kind alone, so a listener with the `rethrowType` "email" shows it
    // even while its rethrow switch is off.
    render: (listener) =>
      isMailListener(listener) && (
        <Icon name="listener_email_icon" className="execution-listener-grid-icons" />
      ),
  },
];

const list = listValue(eventListenerRules);

/**
 * Hands a success on untouched. On an error it copies the result and its draft to set
 * `showsErrors`, and keeps the rest of the draft as `list.write` returned it.
 */
const write: typeof list.write = (draft, entry) => {
  const result = list.write(draft, entry);
  return "error" in result ? { ...result, draft: { ...result.draft, showsErrors: true } } : result;
};

/** The listeners of a model for the engine's events. */
export const eventListeners = (variant: EditorVariant): PropertyPopup => ({
  type: "event-listeners",
  ...popupEditor<Draft>({
    size: "large",
    className: "properties-listeners-popup shape-control-modal",
    ownsErrors: variant.eventListeners.ownsErrors,
    read: list.read,
    write,
    merge: list.merge,
    Form: EventListenersForm,
  }),
});

function EventListenersForm({ draft, entry, onChange, onError }: FormProps<Draft>) {
  const { showsErrors = false } = draft;
  const { popupId } = useEditorVariant().eventListeners;
  // Tries a full write but uses only its error; the result of a success is dropped. A failure
  // passes the flagged draft to `onError`, which is how the marks reach the inputs.
  const allowAdding = () => {
    const result = write(draft, entry);
    if ("error" in result) onError(result.error, result.draft);
    return !("error" in result);
  };
  // A new row skips `eventListenerChanged`, because `newEventListener` already has the empty texts
  // that its one empty event gives. With row 1 selected and the errors shown, typing in row 1
  // keeps the marks, while moving to row 2 sets the flag to false.
  return (
    <div id={popupId}>
      <ListEditor
        label="Listeners"
        list={draft}
        columns={columns}
        isReorderable
        emptyText="Select an event listener, or add one."
        create={newEventListener}
        allowAdding={allowAdding}
        renderDetails={(row, change) => (
          <Details
            row={row}
            showsErrors={showsErrors}
            onChange={(next) => change(eventListenerChanged(next))}
          />
        )}
        onChange={(next) =>
          onChange({ ...next, showsErrors: showsErrors && next.selected === draft.selected })
        }
      />
    </div>
  );
}

/**
 * Picks the inputs by the state of the row. The kind "email" has no entry in `rethrowKinds`, so
 * `kind` is undefined and the mail inputs take the place of the single text. Inputs that are
 * hidden don't clear their members: `className` stays in the row during a rethrow, and
 * `implementation` comes from it again once the switch is off.
 */
function Details({ showsErrors, ...props }: RowProps & { readonly showsErrors: boolean }) {
  const { row } = props;
  const input = { ...props, className: "event-listener-fields", isCode: true };
  const rethrows = isTrue(row.rethrowEvent);
  const kind = rethrowKinds.get(readText(row.rethrowType));
  // "email" gets its label here because `rethrowKinds` leaves it out. A type that the map doesn't
  // know is shown by its raw value.
  const rethrowOptions = useEditorVariant().eventListeners.rethrowTypes.map((value) => ({
    value,
    label: value === "email" ? "Mail" : (rethrowKinds.get(value)?.label ?? value),
  }));
  return (
    <>
      <EventList {...props} />
      <RowSwitch {...props} member="rethrowEvent" label="Rethrow the event" />
      {!rethrows && (
        <>
          <RowText {...input} member="className" label="Class" />
          <RowText {...input} member="delegateExpression" label="Delegate expression" />
        </>
      )}
      {/* The mail is validated even while the switch is off, so its inputs stay in reach. */}
      {(rethrows || isMailListener(row)) && (
        <RowSelect {...props} member="rethrowType" label="Rethrow as" options={rethrowOptions} />
      )}
      {rethrows && kind && <RowText {...input} member={kind.member} label={kind.memberLabel} />}
      {isMailListener(row) && <MailInputs {...props} showsErrors={showsErrors} />}
    </>
  );
}

/**
 * Edits the events as separate inputs. Each change hands on a new `events` array, which
 * `eventListenerChanged` then joins into the text `event`.
 */
function EventList({ row, onChange }: RowProps) {
  // For a row without an `events` array this makes new objects at each render, until the first
  // edit stores the array.
  const events = eventsOf(row);
  // Held in state so that one instance lasts from render to render.
  const [rowKeys] = useState(() => new RowKeys<JsonRecord>());
  const keys = rowKeys.of(events);
  const eventOptions = useEditorVariant().eventListeners.events.map((value) => ({ value, label: value }));
  const change = (next: JsonRecord[]) => onChange({ ...row, events: next });
  const setEvent = (index: number, event: string) => change(events.with(index, { ...events[index], event }));
  // Inserts behind the clicked row: index 0 of A, B gives A, an empty event, B. The button of an
  // empty list passes -1, which inserts at 0.
  const addEventValue = (index: number) => change(events.toSpliced(index + 1, 0, { event: "" }));
  // Removing the last event leaves an empty array, for which the form shows a lone add button.
  const removeEventValue = (index: number) => change(events.toSpliced(index, 1));
  // Typed text is trimmed before it is stored, while a picked option is stored as it is.
  return (
    <fieldset className="form-group listener-events">
      <legend className="control-label">Events</legend>
      {events.map((item, index) => (
        <div key={keys[index]}>
          <Combobox
            label={`Event ${index + 1}`}
            value={readText(item.event)}
            options={eventOptions}
            emptyText="No suggestions"
            allowsCustomValue
            onSelect={(event) => setEvent(index, event)}
            onType={(text) => setEvent(index, text.trim())}
          />
          <IconButton label="Add event" icon="grid_add" onClick={() => addEventValue(index)} />
          <IconButton label="Remove event" icon="grid_minus" onClick={() => removeEventValue(index)} />
        </div>
      ))}
      {events.length === 0 && (
        <IconButton label="Add event" icon="grid_add" onClick={() => addEventValue(-1)} />
      )}
    </fieldset>
  );
}
