/*
 * Builds the form for a decision table's properties from the switches in the configuration. Text
 * fields hold what is typed as a draft and write it to the model when they lose focus, while the
 * dropdowns write as soon as an entry is chosen. Either way the model is changed first and
 * `onChange` is called second. React doesn't notice writes to the model, so the top component
 * wraps `onChange` to render itself again, and its fields then read the new values from the model.
 */
import { useEffect, useReducer, useState, useSyncExternalStore } from "react";
import { classNames } from "#base/class-names";
import { Combobox, FieldError, FormField } from "#modelers/kit";
import type { DecisionChange, PropertyName } from "../changes.ts";
import { type DecisionModelerConfig, isShown, offeredHitPolicies } from "../configuration.ts";
import { hitPolicyKey, setHitPolicy } from "../model/hit-policies.ts";
import type { Model } from "../model/model.ts";
import type { Namespaces } from "./namespaces.ts";

interface Props {
  readonly model: Model;
  /**
   * Compared by identity: a new object makes the namespace dropdown load its entries again.
   */
  readonly configuration: DecisionModelerConfig;
  readonly namespaces: Namespaces;
  /** Marks the empty required fields before they are visited. */
  readonly isCheckedAtOnce: boolean;
  /**
   * Called once the model already holds the new value.
   */
  onChange(change: DecisionChange): void;
}

const requiredMessage = "This is a required field";
/**
 * Limits what the user enters; the browser doesn't shorten a longer text that is already stored.
 */
const maxLength = 255;

/** Edits the table's own properties in place. An empty required field is marked, and stored all the same. */
export function DecisionModelPropertiesComponent(props: Props) {
  const { model, configuration, onChange } = props;
  const switches = configuration.modelProperties ?? {};
  // Matters for the text field alone, since a truthy `showNamespaceAsDropdown` picks the dropdown
  // before this is read.
  const hasNamespace = isShown(switches.showNamespace) || isShown(switches.showNamespaceAsDropdown);
  const hasTextArea = isShown(switches.showDescriptionAsTextArea);
  // The model is mutated and keeps its identity, so without this counter a stored edit wouldn't
  // cause a render here.
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  // The fields must get this object rather than `props`, or their edits would skip the refresh.
  // The inner `onChange` call reaches the caller's function, not this method.
  const field: Props = {
    ...props,
    onChange(change) {
      refresh();
      onChange(change);
    },
  };
  return (
    <div className="decision-model-properties">
      <div className="decision-fields">
        {switches.showNamespaceAsDropdown ? (
          <NamespaceDropdown {...field} />
        ) : (
          hasNamespace && <TextProperty {...field} name="namespace" label="Namespace" isRequired />
        )}
        {isShown(switches.showName) && (
          <TextProperty {...field} name="name" label="Display name" isRequired />
        )}
        {isShown(switches.showKey) && <TextProperty {...field} name="key" label="Name" isRequired />}
        {isShown(switches.showCategory) && <TextProperty {...field} name="category" label="Category" />}
        {isShown(switches.showHitPolicy) && <HitPolicyDropdown {...field} />}
        {Boolean(switches.showDescriptionAsInput) && (
          <TextProperty {...field} name="description" label="Description" />
        )}
      </div>
      {hasTextArea && (
        <FormField label="Description">
          {(id) => (
            <DescriptionArea
              id={id}
              value={model.properties.description ?? ""}
              onCommit={(text) => commit(field, "description", text)}
            />
          )}
        </FormField>
      )}
    </div>
  );
}

function commit({ model, onChange }: Props, name: PropertyName, value: string): void {
  model.properties[name] = value;
  onChange({ change: name, value });
}

/**
 * A property that the table lacks is `undefined`, which differs from the empty draft, so leaving
 * the field stores "" and the required mark can appear.
 */
function TextProperty(
  props: Props & { readonly name: PropertyName; readonly label: string; readonly isRequired?: boolean },
) {
  const { model, name, label, isRequired, isCheckedAtOnce } = props;
  const stored = model.properties[name];
  // `undefined` means that nothing is being edited; "" is a draft that the user has emptied, and
  // must not fall back to the stored text.
  const [typed, setTyped] = useState<string>();
  const [isChecked, setChecked] = useState(isCheckedAtOnce);
  const text = typed ?? stored ?? "";
  // Goes by the stored text, so the mark stays while the user types and is updated when the field
  // is left.
  const isMissing = isChecked && stored === "" && name !== "category";
  return (
    <FormField label={label} isRequired={isRequired}>
      {(id) => (
        <>
          <input
            id={id}
            className={classNames("form-control", name === "description" && "decision-description")}
            value={text}
            title={text}
            placeholder={`Enter ${label.toLowerCase()}`}
            maxLength={maxLength}
            autoComplete="off"
            aria-required={isRequired}
            aria-invalid={isMissing}
            onChange={({ target }) => setTyped(target.value)}
            onKeyDown={(event) => name === "key" && event.key === " " && event.preventDefault()}
            onBlur={() => {
              setChecked(true);
              setTyped(undefined);
              // `text` was fixed when this handler was rendered, so clearing the draft above
              // doesn't affect it.
              if (text !== stored) commit(props, name, text);
            }}
          />
          <FieldError>{isMissing && requiredMessage}</FieldError>
        </>
      )}
    </FormField>
  );
}

/**
 * Unlike `TextProperty`, leaving it without typing never commits, even if the table has no
 * description.
 */
function DescriptionArea(props: {
  readonly id: string;
  readonly value: string;
  onCommit(text: string): void;
}) {
  const [typed, setTyped] = useState<string>();
  return (
    <textarea
      id={props.id}
      className="form-control text-form-control decision-description"
      value={typed ?? props.value}
      placeholder="Enter description"
      aria-label="Enter description"
      maxLength={maxLength}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => {
        setTyped(undefined);
        if (typed !== undefined && typed !== props.value) props.onCommit(typed);
      }}
    />
  );
}

function NamespaceDropdown(props: Props) {
  const { model, configuration, namespaces, isCheckedAtOnce } = props;
  const entries = useSyncExternalStore(namespaces.subscribe, namespaces.getEntries);
  const [isChecked, setChecked] = useState(isCheckedAtOnce);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new configuration asks the provider again
  useEffect(() => void namespaces.load(), [namespaces, configuration]);
  const { namespace } = model.properties;
  // Stays `undefined` until the provider has answered, so a stored namespace isn't called invalid
  // too early. With "a" stored, a list holding just "b" gives `false` and shows "Invalid"; the
  // stored "a" remains until another entry is selected.
  const isListed = entries?.some(({ id }) => id === namespace);
  const isUnknown = Boolean(namespace) && isListed === false;
  const message = isUnknown
    ? "Namespace must point to existing model"
    : isChecked && !namespace && requiredMessage;
  return (
    <FormField label="Namespace" isRequired>
      {(id) => (
        <>
          <Combobox
            id={id}
            value={isListed ? namespace : isUnknown ? "Invalid" : ""}
            options={entries?.map((entry) => ({ value: entry.id, label: entry.display_name })) ?? []}
            disabledOption={isUnknown ? "Invalid" : undefined}
            emptyText="No namespaces"
            isInvalid={Boolean(message)}
            onOpen={() => namespaces.load()}
            onBlur={() => setChecked(true)}
            onSelect={(value) => commit(props, "namespace", value)}
          />
          <FieldError>{message}</FieldError>
        </>
      )}
    </FormField>
  );
}

/**
 * Doesn't use `commit`, because one policy sets two properties: "COLLECT-SUM" stores "COLLECT" and
 * "SUM", and reports the label "Collect (Sum)". A stored policy that isn't offered shows as empty
 * and is kept until one is chosen.
 */
function HitPolicyDropdown({ model, configuration, onChange }: Props) {
  const offered = offeredHitPolicies(configuration);
  const find = (wanted: string) => offered.find(({ key }) => key === wanted);
  const choose = (key: string) => {
    const policy = find(key);
    if (!policy) return;
    setHitPolicy(model.properties, policy);
    onChange({ change: "Hitpolicy", value: policy.label });
  };
  return (
    <FormField label="Hit policy">
      {(id) =>
        offered.length > 0 && (
          <Combobox
            id={id}
            value={find(hitPolicyKey(model.properties))?.key ?? ""}
            options={offered.map(({ key, label }) => ({ value: key, label }))}
            emptyText=""
            onSelect={choose}
          />
        )
      }
    </FormField>
  );
}
