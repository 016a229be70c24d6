import { mapResult } from "#base/result";
import { CategoryChoice, DefinitionChoice, loadAttributes, NamespaceChoice } from "#content/definitions";
import {
  Choice,
  FormDialog,
  type FormFields,
  LoadedChoice,
  type RunningDialog,
  requiredText,
  StackedRow,
  TextInput,
  useForm,
  useLoad,
} from "#shell/widgets";
import { type AttributeChoice, attributeChoices, type PickedAttribute, type PickerMode } from "./phases.ts";

interface Choices {
  option: string;
  namespace: string;
  category: string;
  type: string;
  trait: string;
  instance: string;
  attribute: string;
}

const empty: Choices = {
  option: "type",
  namespace: "",
  category: "",
  type: "",
  trait: "",
  instance: "",
  attribute: "",
};

const ofTrait = (label: string, message: string) => ({
  label,
  required: true,
  check: (text: string, { option }: Choices) =>
    option === "trait" && text.trim() === "" ? message : undefined,
});

const fields: FormFields<Choices> = {
  option: { label: "Attribute of" },
  namespace: { label: "Namespace" },
  category: { label: "Category" },
  type: { label: "Type" },
  trait: ofTrait("Trait", "Choose a trait."),
  instance: ofTrait("Instance name", "Enter the name of the trait's instance."),
  attribute: requiredText("Attribute", "Choose an attribute."),
};

const options = [
  { val: "type", label: "A type" },
  { val: "trait", label: "A trait" },
];

const toChoice =
  (note: string) =>
  ({ name, displayName, system }: AttributeChoice) => ({
    val: name,
    label: `${displayName} (${name}${note})`,
    system,
  });

interface AttributePickerProps {
  title: string;
  mode: PickerMode;
  onPick(picked: PickedAttribute): void;
  onClose(): void;
}

/** Picks an attribute of a type, or of a trait instance on objects of a type. Repeating ones are listed last. */
export function AttributePicker({ title, mode, onPick, onClose }: AttributePickerProps) {
  const form = useForm(empty, fields);
  const { namespace, category, trait } = form.values;
  const option = form.values.option === "trait" ? "trait" : "type";
  const type = form.values.type || "cms_any";
  const owner = option === "trait" ? trait : type;
  const attributes = useLoad(`${option} ${owner}`, async (signal) =>
    mapResult(await loadAttributes(option, owner, signal), (all) => {
      const { single, repeating } = attributeChoices(all, mode);
      if (!signal.aborted && !single.some(({ name }) => name === form.values.attribute))
        form.set("attribute", "");
      return [...single.map(toChoice("")), ...repeating.map(toChoice(", repeating"))];
    }),
  );
  const pick = async ({ instance, attribute }: Choices, dialog: RunningDialog) => {
    const chosen = attributes.data?.find(({ val }) => val === attribute);
    if (chosen)
      onPick({ option, category, type, trait, instance: instance.trim(), attribute, system: chosen.system });
    return dialog.closeIf(chosen !== undefined);
  };
  const hasNone = owner !== "" && attributes.data?.length === 0;
  return (
    <FormDialog form={form} title={title} verb="Select" onSave={pick} onClose={onClose}>
      <StackedRow form={form} name="option">
        {(field) => <Choice {...field} autoFocus choices={options} />}
      </StackedRow>
      <StackedRow form={form} name="namespace">
        {(field) => <NamespaceChoice {...field} placeholder="All namespaces" />}
      </StackedRow>
      <StackedRow form={form} name="category">
        {(field) => <CategoryChoice {...field} placeholder="All categories" />}
      </StackedRow>
      <StackedRow form={form} name="type">
        {(field) => (
          <DefinitionChoice
            {...field}
            kind="type"
            category={category}
            namespace={namespace}
            placeholder="Any type"
            onCategory={(own) => own && form.set("category", own)}
          />
        )}
      </StackedRow>
      {option === "trait" && (
        <>
          <StackedRow form={form} name="trait">
            {(field) => (
              <DefinitionChoice
                {...field}
                kind="trait"
                category=""
                namespace={namespace}
                placeholder="Choose a trait"
              />
            )}
          </StackedRow>
          <StackedRow form={form} name="instance">
            {(field) => <TextInput {...field} code />}
          </StackedRow>
        </>
      )}
      <StackedRow
        form={form}
        name="attribute"
        help={hasNone ? `The ${option} has no attribute that fits.` : undefined}
      >
        {(field) => <LoadedChoice {...field} load={attributes} placeholder="Choose an attribute" />}
      </StackedRow>
    </FormDialog>
  );
}
