/*
 * Shows a listener in two ways: as icons in a table cell and as sections that open and close. The
 * array `groups` drives both, pairing the inputs of each group with a test of whether the listener
 * uses it. An edit inside a section goes through `listenerDetailsChanged` with the group's name
 * and the kind, so derived members are up to date before the row reaches the caller. The caller
 * also holds which group is open.
 */
import type { ComponentType, KeyboardEvent } from "react";
import { classNames } from "#base/class-names";
import { type JsonRecord, readRecord, readText } from "#base/json";
import type { GlyphName } from "#modelers/icons";
import { Icon } from "#modelers/kit";
import { isTrue } from "#modelers/values";
import { type RowProps, RowSelect, RowText } from "../lists/row-fields.tsx";
import { ImplementationInputs, MailInputs } from "./listener-inputs.tsx";
import {
  incompleteGroups,
  isExpressionConfigured,
  type ListenerGroup,
  type ListenerKind,
  listenerDetailsChanged,
  scriptInfoOf,
  validateScriptGroup,
} from "./listener-record.ts";

interface InputsProps extends RowProps {
  /**
   * Among the inputs here, only those of the expression group read it, for their class name.
   */
  readonly kind: ListenerKind;
  /** Marks the mandatory inputs that are empty. */
  readonly showsErrors: boolean;
}

interface Group {
  /**
   * Has to be the name that `incompleteGroups` uses, since a section finds its own error by
   * comparing the two.
   */
  readonly name: ListenerGroup;
  readonly title: string;
  readonly icon: GlyphName;
  /** A further class of the icon, for hosts' stylesheets. */
  readonly iconClass?: string;
  /** The stem of the class names for hosts' stylesheets. */
  readonly stem: string;
  /** The stem of the ids of the header and the error mark, for a group with mandatory inputs. */
  readonly id?: string;
  /**
   * Hands back the whole listener on a change, not just the part that it edits.
   */
  readonly Inputs: ComponentType<InputsProps>;
  isInUse(listener: JsonRecord): boolean;
}

/**
 * The order matters: sections and icons follow it, and `firstGroupInUse` takes the first match.
 * The inputs can be named before they are declared because function declarations are hoisted.
 */
const groups: readonly Group[] = [
  {
    name: "expressionGroup",
    title: "Expression",
    icon: "listener_expression_icon",
    iconClass: "listener-custom-icon",
    stem: "expression",
    Inputs: ExpressionInputs,
    isInUse: isExpressionConfigured,
  },
  {
    name: "mailGroup",
    title: "Mail",
    icon: "listener_email_icon",
    iconClass: "listener-custom-icon",
    stem: "listener-email",
    id: "notification",
    Inputs: MailInputs,
    // Reads the derived flag, not the mail texts. `listenerDetailsChanged` sets it after an edit,
    // so a row that skips that step would show a stale icon.
    isInUse: ({ isMailNotification }) => isTrue(isMailNotification),
  },
  {
    name: "scriptGroup",
    title: "Script",
    icon: "listener_script_icon",
    iconClass: "listener-custom-icon",
    stem: "execute-script",
    Inputs: ScriptInputs,
    // Clearing the script turns this flag off during the same edit, and the icon goes with it.
    isInUse: ({ isExecuteScriptEnabled }) => isTrue(isExecuteScriptEnabled),
  },
  {
    name: "publishListGroup",
    title: "Publish event",
    icon: "listener_publish_icon",
    stem: "publish-event",
    id: "publishEvent",
    Inputs: PublishInputs,
    isInUse: ({ publishToEventService }) => isTrue(publishToEventService),
  },
  {
    name: "additionalTracing",
    title: "Tracing",
    icon: "listener_tracing",
    stem: "additional-tracing",
    Inputs: TracingInputs,
    // Can be true without any tracing data, as for an execution listener that publishes an event.
    isInUse: ({ additionalTracing }) => isTrue(additionalTracing),
  },
];

/**
 * Undefined if no group is in use. If just publishing and tracing are, the answer is
 * "publishListGroup", which stands first.
 */
export const firstGroupInUse = (listener: JsonRecord): ListenerGroup | undefined =>
  groups.find(({ isInUse }) => isInUse(listener))?.name;

/** One icon for each group in use, followed by what the listener calls. */
export const ListenerActions = ({ listener }: { readonly listener: JsonRecord }) => (
  <span className="listener-actions">
    {groups
      .filter(({ isInUse }) => isInUse(listener))
      .map(({ name, title, icon, iconClass }) => (
        <span key={name} role="img" aria-label={title} data-tooltip={title}>
          <Icon name={icon} className={classNames("execution-listener-grid-icons", iconClass)} />
        </span>
      ))}
    <span className="code">{readText(listener.implementation)}</span>
  </span>
);

/**
 * Calling `onExpand` with undefined closes the open group.
 */
interface Props extends InputsProps {
  readonly expanded: ListenerGroup | undefined;
  onExpand(group: ListenerGroup | undefined): void;
}

/** The groups of one listener. At most one is open. */
export const ListenerGroups = (props: Props) =>
  groups.map((group) => <GroupSection key={group.name} group={group} {...props} />);

/**
 * The inputs are mounted only while the section is open, so whatever must outlast closing has to
 * be in `row`.
 */
function GroupSection({
  group,
  row,
  kind,
  showsErrors,
  expanded,
  onExpand,
  onChange,
}: Props & { readonly group: Group }) {
  const { name, title, icon, stem, id, Inputs, isInUse } = group;
  const isOpen = name === expanded;
  // Needs both the caller's request to show errors and a gap in this very group. A mail with
  // `mailtaskfrom` and `mailtaskto` but a null `mailtasktext` marks "mailGroup" and no other.
  const hasError = showsErrors && incompleteGroups(row).includes(name);
  // The left arrow closes whichever group is open, also from the header of another one. Enter and
  // Space need no case here, as a button turns them into clicks.
  const listenerGrpExpanded = ({ key }: KeyboardEvent) => {
    if (key === "ArrowRight") onExpand(name);
    else if (key === "ArrowLeft") onExpand(undefined);
  };
  // The inputs get `hasError` in place of `showsErrors`, so nothing is marked in a group that is
  // complete.
  return (
    <section className={classNames("listener-group", stem)}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => onExpand(isOpen ? undefined : name)}
        onKeyDown={listenerGrpExpanded}
      >
        <Icon name={icon} />
        <span id={id && `${id}Header`} className={`${stem}-group-label`}>
          {title}
        </span>
        {hasError && (
          <Icon id={`${id}Error`} name="notification_error_message" className="listener-group-error" />
        )}
        <small>{hasError ? "Incomplete" : isInUse(row) && "In use"}</small>
        <Icon
          name={isOpen ? "canvas_caret_up" : "canvas_caret_down"}
          className={isOpen ? "collpase-listener" : "expand-listener"}
        />
      </button>
      {isOpen && (
        <Inputs
          row={row}
          kind={kind}
          showsErrors={hasError}
          onChange={(next) => onChange(listenerDetailsChanged(next, name, kind))}
        />
      )}
    </section>
  );
}

function ExpressionInputs({ row, kind, onChange }: InputsProps) {
  return <ImplementationInputs row={row} className={kind.fieldClass} onChange={onChange} />;
}

function ScriptInputs({ row, onChange }: InputsProps) {
  // Both inputs edit the script's record as if it were their row. The wrapper puts the changed
  // record back under `scriptInfo` and leaves the listener's other members as they were.
  const scriptInfo = {
    row: scriptInfoOf(row),
    onChange: (next: JsonRecord) => onChange({ ...row, scriptInfo: next }),
  };
  // The note is only advice: the edit has already gone through when it appears.
  return (
    <div className="execute-script-fields-container">
      <RowSelect
        {...scriptInfo}
        member="scriptType"
        label="Language"
        options={[{ value: "javascript", label: "JavaScript" }]}
      />
      <RowText
        {...scriptInfo}
        member="script"
        label="Script"
        className="execute-script-field"
        lines={5}
        isCode
      />
      {!validateScriptGroup(row) && (
        <p className="field-note" role="status">
          A script shouldn't share its listener with an expression or a mail. Add another listener for those.
        </p>
      )}
    </div>
  );
}

/**
 * `eventTypeId` belongs to the listener itself, but `eventData` sits in the nested `eventInfo`, so
 * the two inputs need different rows and change handlers. `showsErrors` can serve as `isInvalid`
 * directly, because the section sets it only while the group is incomplete and the event type is
 * its one mandatory input.
 */
function PublishInputs({ row, showsErrors, onChange }: InputsProps) {
  return (
    <div className="publish-event-fields-container">
      <RowText
        id="eventType"
        className="publish-event-field"
        row={row}
        member="eventTypeId"
        label="Event type"
        isRequired
        isInvalid={showsErrors}
        onChange={onChange}
      />
      <RowText
        className="publish-event-field"
        row={readRecord(row.eventInfo)}
        member="eventData"
        label="Event data"
        lines={3}
        isCode
        onChange={(eventInfo) => onChange({ ...row, eventInfo })}
      />
    </div>
  );
}

/**
 * Returns the whole listener with the new `tracingInfo`, from which `listenerDetailsChanged` can
 * then derive `additionalTracing`.
 */
function TracingInputs({ row, onChange }: InputsProps) {
  return (
    <div className="additional-tracing-fields-container">
      <RowText
        row={readRecord(row.tracingInfo)}
        member="tracingData"
        label="Tracing data"
        lines={3}
        isCode
        onChange={(tracingInfo) => onChange({ ...row, tracingInfo })}
      />
    </div>
  );
}
