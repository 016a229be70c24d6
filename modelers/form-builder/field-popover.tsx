/*
 * Renders the dialog that edits one form field, with tabs picked by the field's type. No draft is
 * kept: a control builds a new field, often through the helpers of `form-element.ts`, and hands it
 * to `onChange`; the owner must pass the result back as `field` before the controls show it. The
 * active tab and the text of an option not yet added are the only local state.
 */
import { type ComponentType, useState } from "react";
import { readText } from "#base/json";
import { Dialog, FormField, IconButton, Select, Switch, TabStrip, TextInput } from "#modelers/kit";
import {
  addOption,
  editorInputCheck,
  type FormElement,
  removeOption,
  renameField,
  setOptionsExpressionEnabled,
  setReferencedField,
} from "./form-element.ts";

interface TabProps {
  readonly field: FormElement;
  readonly otherFields: readonly FormElement[];
  onChange(field: FormElement): void;
}

interface FormTab {
  readonly id: string;
  readonly title: string;
  /** The field types that have this tab; by default all. */
  readonly types?: readonly string[];
  readonly Content: ComponentType<TabProps>;
}

/**
 * Tabs appear in this order. General has no `types`, so the strip is never empty. Function
 * declarations are hoisted, so the tabs can be named here above their definitions; a `const`
 * component would still be uninitialised at this point.
 */
const formTabs: readonly FormTab[] = [
  { id: "general", title: "General", Content: GeneralTab },
  { id: "options", title: "Options", types: ["dropdown", "radio-buttons"], Content: OptionsTab },
  { id: "upload", title: "Upload options", types: ["upload"], Content: UploadTab },
  {
    id: "advanced",
    title: "Advanced",
    types: ["text", "password", "multi-line-text", "integer", "decimal", "hyperlink"],
    Content: AdvancedTab,
  },
];

/** Edits one form field. Changes apply at once. */
export function FieldPopover({ onClose, ...props }: TabProps & { onClose(): void }) {
  const [activeTab, setActiveTab] = useState("general");
  // Without `types` the chain gives `undefined` and `?? true` keeps the tab; a `false` from
  // `includes` stays `false`. A dropdown thus gets General and Options, a read-only field just
  // General.
  const tabs = formTabs.filter(({ types }) => types?.includes(props.field.type ?? "") ?? true);
  // If the field's type changes while the popover is open, the active tab may be gone; General
  // then takes its place.
  const Content = tabs.find(({ id }) => id === activeTab)?.Content ?? GeneralTab;
  return (
    <Dialog title="Edit field" size="small" onClose={onClose}>
      <TabStrip tabs={tabs} active={activeTab} label="Field settings" onChange={setActiveTab} />
      <Content {...props} />
    </Dialog>
  );
}

/**
 * The label and the switch both go through `renameField`, which derives the id again unless it is
 * overridden. Switching the override on keeps the present id as a start; switching it off replaces
 * a typed id with the derived one, such as "firstname" for "First Name".
 */
function GeneralTab({ field, otherFields, onChange }: TabProps) {
  const { name = "", id = "", overrideId = false } = field;
  // The select tells fields apart by id, and "" means that nothing is chosen, so a field without
  // an id can't be offered. A read-only field can't display another read-only one.
  const sources = otherFields.filter((other) => other.id && other.type !== "readonly");
  return (
    <>
      <TextInput label="Label" value={name} onChange={(text) => onChange(renameField(field, text))} />
      <SwitchField
        label="Override id"
        isChecked={overrideId}
        onChange={(isChecked) => onChange(renameField({ ...field, overrideId: isChecked }, name))}
      />
      <TextInput
        label="Id"
        value={id}
        isDisabled={!overrideId}
        onChange={(text) => onChange({ ...field, id: editorInputCheck(text) })}
      />
      {field.type === "readonly" && (
        <FormField label="Displayed field">
          {(elementId) => (
            <Select
              id={elementId}
              value={field.params?.field?.id ?? ""}
              options={sources.map(({ id = "", name }) => ({ value: id, label: name || id }))}
              onChange={(value) =>
                onChange(
                  setReferencedField(
                    field,
                    sources.find((other) => other.id === value),
                  ),
                )
              }
            />
          )}
        </FormField>
      )}
    </>
  );
}

function OptionsTab({ field, onChange }: TabProps) {
  const { optionsExpression } = field;
  // An empty string still counts as an expression, so clearing the input doesn't bring the list
  // back. Switching off sets `null`, which does.
  const hasExpression = typeof optionsExpression === "string";
  return (
    <>
      <SwitchField
        label="Get the options from an expression"
        isChecked={hasExpression}
        onChange={(isChecked) => onChange(setOptionsExpressionEnabled(field, isChecked))}
      />
      {hasExpression ? (
        <TextInput
          label="Expression"
          isCode
          value={optionsExpression}
          onChange={(text) => onChange({ ...field, optionsExpression: text })}
        />
      ) : (
        <OptionList field={field} onChange={onChange} />
      )}
    </>
  );
}

/**
 * Names may repeat, so an option is removed by position. The default is stored by name, so its
 * choices are the distinct names: a, b, a offers a and b.
 */
function OptionList({ field, onChange }: Omit<TabProps, "otherFields">) {
  const [newOption, setNewOption] = useState("");
  const names = field.options?.map(({ name }) => name) ?? [];
  // `addOption` returns the field unchanged for an empty name, so Enter in an empty input adds
  // nothing.
  const confirmNewOption = () => {
    onChange(addOption(field, newOption));
    setNewOption("");
  };
  return (
    <>
      <ul className="form-group" aria-label="Options">
        {names.map((name, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: options have no ids, and names may repeat
          <li key={index} className="list-row">
            <span>{name}</span>
            <IconButton
              label={`Remove ${name}`}
              icon="delete"
              onClick={() => onChange(removeOption(field, index))}
            />
          </li>
        ))}
      </ul>
      <FormField label="New option">
        {(id) => (
          <input
            id={id}
            className="form-control"
            placeholder="Type a name and press Enter"
            value={newOption}
            onChange={(event) => setNewOption(event.target.value)}
            onKeyDown={(event) => event.key === "Enter" && confirmNewOption()}
          />
        )}
      </FormField>
      <FormField label="Default">
        {(id) => (
          <Select
            id={id}
            value={field.value ?? ""}
            options={[...new Set(names)].map((name) => ({ value: name, label: name }))}
            onChange={(value) => onChange({ ...field, value })}
          />
        )}
      </FormField>
    </>
  );
}

/**
 * Copies `params` so that its other entries survive the change. Anything but `true` shows as off.
 */
function UploadTab({ field, onChange }: TabProps) {
  return (
    <SwitchField
      label="Allow several files"
      isChecked={field.params?.multiple === true}
      onChange={(multiple) => onChange({ ...field, params: { ...field.params, multiple } })}
    />
  );
}

/**
 * `placeholder` isn't a declared member of `FormElement`, so its type is `unknown` and the input
 * needs `readText`.
 */
function AdvancedTab({ field, onChange }: TabProps) {
  return (
    <TextInput
      label="Placeholder"
      value={readText(field.placeholder)}
      onChange={(placeholder) => onChange({ ...field, placeholder })}
    />
  );
}

interface SwitchFieldProps {
  readonly label: string;
  readonly isChecked: boolean;
  onChange(isChecked: boolean): void;
}

const SwitchField = ({ label, ...props }: SwitchFieldProps) => (
  <FormField label={label}>{(id) => <Switch id={id} {...props} />}</FormField>
);
