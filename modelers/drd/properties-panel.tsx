/*
 * Shows the properties panel and passes what is entered on to the editor. The id of the panel's
 * decision chooses between the decision's fields and the model's, and both are made of `Field`,
 * which decides when an error shows. The lists from the host are held above that choice, so they
 * outlast a change of selection. A list that is switched off is `undefined`, which makes its field
 * a text field and also turns off the check of the value against the list.
 */
import { type ChangeEvent, useCallback, useEffect, useId, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { classNames } from "#base/class-names";
import { readList, readRecord, readText } from "#base/json";
import { Combobox, Icon } from "#modelers/kit";
import type { DrdModelerConfig, ProviderEntry } from "./configuration.ts";
import { panelDecision, useEditor, useEditorState } from "./editor.ts";
import type { ModelerProperties } from "./model/drd-json.ts";

/** The entries of a drop-down; `undefined` for a text field. */
type Entries = { readonly list: readonly ProviderEntry[]; reload(): void } | undefined;

const requiredText = "This is a required field";

/** The properties of the selected decision, or else of the model. Each keystroke is an edit. */
export function Property(props: { readonly configuration: DrdModelerConfig; readonly isOpen: boolean }) {
  const { showNamespaceAsDropdown, showDecisionAsDropdown } = props.configuration.modelProperties ?? {};
  // Hooks have to run in the same order at each render, so both are called and the switch goes in
  // as an argument.
  const namespaces = useEntries("registerNameSpaceProvider", Boolean(showNamespaceAsDropdown));
  const tables = useEntries("registerDecisionTableProvider", Boolean(showDecisionAsDropdown));
  const decisionId = useEditorState((state) => panelDecision(state)?.id);
  // The key gives each decision fresh fields. Without it, a mark for a missing value would carry
  // over from one decision to the next.
  return (
    <section
      className={classNames("properties-wrapper", !props.isOpen && "displayNone")}
      aria-label="Properties"
    >
      <div className="drd-properties-table">
        <h2 className="drd-sideprop-header">Properties</h2>
        <div className="drd-table-properties">
          {decisionId ? (
            <DecisionFields key={decisionId} tables={tables} />
          ) : (
            <ModelFields namespaces={namespaces} />
          )}
        </div>
      </div>
    </section>
  );
}

function ModelFields({ namespaces }: { readonly namespaces: Entries }) {
  const editor = useEditor();
  const properties = useEditorState((state) => state.modelerProperties);
  // `change` tells the editor what kind of edit this is. The namespace passes "namespace" only if
  // it has a drop-down; otherwise the argument is `undefined` and the default applies, as for the
  // other text fields.
  const bind = (
    key: keyof ModelerProperties,
    change: "modeler properties" | "namespace" = "modeler properties",
  ) => ({
    value: properties[key],
    onChange: (value: string) => editor.setModelProperty(key, value, change),
  });
  // An empty namespace is left to the required mark. `every` is true for an empty list, so a
  // namespace that is filled in counts as unknown until the list has arrived.
  const isUnknown =
    properties.namespace !== "" && namespaces?.list.every(({ id }) => id !== properties.namespace);
  return (
    <>
      <Field
        label="Namespace"
        required="at once"
        entries={namespaces}
        error={isUnknown ? "Namespace must point to existing model" : undefined}
        {...bind("namespace", namespaces && "namespace")}
      />
      <Field label="Display name" required="at once" {...bind("name")} />
      <Field label="Name" required="at once" {...bind("key")} />
      <Field label="Description" isMultiline {...bind("description")} />
    </>
  );
}

function DecisionFields({ tables }: { readonly tables: Entries }) {
  const editor = useEditor();
  const [displayName, resourceId] = useEditorState(
    useShallow((state) => {
      // The array is new at each call, so `useShallow` compares its members; by identity, it would
      // differ every time. A node still flagged as new gives two `undefined` values, and its
      // fields show empty whatever it stores.
      const node = panelDecision(state);
      return node?.isNewNode ? [] : [node?.displayName, node?.resourceId];
    }),
  );
  // Tables that come with the model count as known too, even if the host's list lacks them.
  const included = readList(readRecord(editor.model).decisionTables).map((table) =>
    readText(readRecord(table).key),
  );
  const isKnown = tables?.list.some(({ id }) => id === resourceId) || included.includes(resourceId ?? "");
  // Picking a table can also rename the decision. If the display name is "Risk class", taken from
  // the table of that name, picking "Discount" sends the new reference and the new name. If it is
  // "My risk", only the reference is sent.
  const setReference = (id: string) => {
    const nameOf = (table = "") => tables?.list.find((other) => other.id === table)?.display_name;
    // A name that came from the previous table would tell of the wrong one.
    const isOwnName = displayName && displayName !== nameOf(resourceId);
    const name = isOwnName ? undefined : nameOf(id);
    // A table without a display name in the list leaves `name` out, so the decision's present name
    // isn't overwritten with nothing.
    editor.updateSelectedNodeProps({ decisiondecisiontablereference: id, ...(name && { name }) });
  };
  return (
    <>
      <Field
        label="Decision table reference"
        required="on leaving"
        entries={tables}
        isUnknown={tables && !isKnown}
        value={resourceId ?? ""}
        onChange={setReference}
      />
      <Field
        label="Display name"
        value={displayName}
        onChange={(name) => editor.updateSelectedNodeProps({ name })}
      />
    </>
  );
}

interface FieldProps {
  readonly label: string;
  /** `undefined` where a model lacks the member, which isn't marked before the field is left. */
  readonly value: string | undefined;
  /** When an empty value is first marked. */
  readonly required?: "at once" | "on leaving";
  /**
   * If given, the field is a drop-down, and `isMultiline` has no effect.
   */
  readonly entries?: Entries;
  /** The value stands for nothing, and counts as missing. */
  readonly isUnknown?: boolean | undefined;
  readonly isMultiline?: boolean;
  /**
   * Takes precedence over the required text and doesn't wait for the field to be left. The
   * paragraph that shows it exists only in a field with `required`.
   */
  readonly error?: string | undefined;
  onChange(value: string): void;
}

/** A mark never blocks an edit: an empty value is written like any other. */
function Field({ label, required, entries, isUnknown, isMultiline, onChange, ...props }: FieldProps) {
  const id = useId();
  const value = props.value ?? "";
  const isEmpty = value === "" || isUnknown === true;
  // The initial value counts at mount only; from then on, leaving the field is what sets or clears
  // the mark.
  const [isMissing, setMissing] = useState(required === "at once" && props.value === "");
  // The mark shows only while the value is empty. Typing one character hides it at once, and
  // deleting that character before leaving the field brings it back, as `isMissing` is still true.
  const error = props.error ?? (isMissing && isEmpty ? requiredText : undefined);
  const onBlur = () => setMissing(required !== undefined && isEmpty);
  // Shared by the input and the text area. The drop-down gets its props separately, since its
  // `onSelect` hands over the value and not an event.
  const text = {
    id,
    name: label,
    value,
    title: value,
    "aria-required": required !== undefined,
    "aria-invalid": error !== undefined,
    "aria-describedby": error && `${id}-error`,
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => onChange(target.value),
    onBlur,
  };
  return (
    <div className="drd-properties">
      <label className={classNames("drd-prop-key", required && "drd-required-prop")} htmlFor={id}>
        {label}
      </label>
      {entries ? (
        <Combobox
          id={id}
          value={value}
          options={entries.list.map((entry) => ({ value: entry.id, label: entry.name }))}
          emptyText="No entries"
          isInvalid={error !== undefined}
          classes={{
            field: classNames("drd-prop-value btn btn-default dropdown-toggle", error && "invalidInput"),
            menu: "dropdown-menu with-scrollbar show",
            item: "dropdown-item",
          }}
          onOpen={entries.reload}
          onSelect={onChange}
          onBlur={onBlur}
        />
      ) : isMultiline ? (
        <textarea className="form-control drd-prop-textarea-value" {...text} />
      ) : (
        <input className={classNames("form-control drd-prop-value", error && "invalidInput")} {...text} />
      )}
      {required && (
        <p id={`${id}-error`} className="drd-error-text" hidden={!error}>
          <Icon name="notification_error_message" />
          {error}
        </p>
      )}
    </div>
  );
}

/** Asks one of the host's providers. The list stays as it is if that is missing or fails. */
function useEntries(
  provider: "registerNameSpaceProvider" | "registerDecisionTableProvider",
  isOn: boolean,
): Entries {
  const { host } = useEditor();
  const [list, setList] = useState<readonly ProviderEntry[]>([]);
  // Runs when the list is switched on and again whenever the drop-down opens, so that the entries
  // follow the host.
  const reload = useCallback(() => {
    // Inside an async function, a provider that throws right away ends as a rejection, just like
    // one whose promise fails, and the empty handler below takes both.
    const ask = async () => readList(await host[provider]?.()).map(readEntry);
    ask().then(setList, () => {});
  }, [host, provider]);
  // `reload` changes with the host, so a new host is asked without waiting for the drop-down to
  // open.
  useEffect(() => {
    if (isOn) reload();
  }, [reload, isOn]);
  return isOn ? { list, reload } : undefined;
}

/**
 * What a host returns is unchecked data, so the three members are read one by one as text and
 * others are dropped.
 */
function readEntry(entry: unknown): ProviderEntry {
  const { id, name, display_name } = readRecord(entry);
  return { id: readText(id), name: readText(name), display_name: readText(display_name) };
}
