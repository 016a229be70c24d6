import { Button, FormHelperText, IconButton, styled, Tooltip } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { useRef } from "react";
import { mapResult } from "#base/result";
import { readAccessLists } from "#content/acls";
import { CategoryChoice, DefinitionChoice, loadNamespaces, type SchemaKind } from "#content/definitions";
import {
  type FieldProps,
  type Form,
  FormDialog,
  type FormFields,
  LoadedChoice,
  requiredText,
  StackedRow,
  useForm,
  useLoad,
} from "#shell/widgets";
import { createDefinition, type Definition, readDefinition } from "./definition.ts";
import { generalFields, NameFields, relationDefaults, SettingFields } from "./general-fields.tsx";
import { attributePart, indexPart, type Part, problemOf, requiredTraitPart } from "./parts.ts";

const partField = <Row,>(part: Part<Row>) => ({
  label: part.title,
  check: (rows: readonly Row[]) =>
    rows.map((row, place) => problemOf(part, row, rows.slice(0, place))).find(Boolean),
});

const fields: FormFields<Definition> = {
  ...generalFields,
  namespace: requiredText("Namespace", "Choose a namespace."),
  category: { label: "Category" },
  parent: { label: "Parent type" },
  acl_id: { label: "ACL" },
  attributes: partField(attributePart),
  required_traits: partField(requiredTraitPart),
  indexes: partField(indexPart),
};

/** It has the types that every tenant has, and takes no others. */
const platformNamespace = "cms";

const empty: Record<SchemaKind, Definition> = {
  type: readDefinition("type", { category: "file", ...relationDefaults }),
  trait: readDefinition("trait", {}),
};

/** Creates a type or a trait with its attributes and indexes. */
export function CreateDefinitionDialog({ kind, onClose }: { kind: SchemaKind; onClose(): void }) {
  const form = useForm(empty[kind], fields);
  const { category, namespace } = form.values;
  const namespaces = useLoad("namespaces", loadNamespaces);
  const hasOwnNamespace = namespaces.data?.some(({ val }) => val !== platformNamespace) ?? true;
  return (
    <FormDialog
      form={form}
      width="large"
      title={`Create ${kind}`}
      verb="Create"
      onSave={(definition, dialog) => dialog.closeIf(createDefinition(definition, dialog.signal))}
      onClose={onClose}
    >
      <NameFields form={form} Row={StackedRow} />
      <StackedRow
        form={form}
        name="namespace"
        help={
          hasOwnNamespace
            ? undefined
            : `Your own ${kind}s need a namespace of your own. Add one under Namespaces.`
        }
      >
        {(field) => <LoadedChoice {...field} load={namespaces} placeholder="Choose a namespace" />}
      </StackedRow>
      {kind === "type" && (
        <>
          <StackedRow form={form} name="category">
            {(field) => <CategoryChoice {...field} />}
          </StackedRow>
          <StackedRow form={form} name="parent">
            {(field) => (
              <DefinitionChoice
                {...field}
                kind="type"
                category={category}
                namespace={namespace}
                placeholder="None"
              />
            )}
          </StackedRow>
        </>
      )}
      <SettingFields form={form} Row={StackedRow} />
      <StackedRow form={form} name="acl_id">
        {(field) => <AclChoice {...field} />}
      </StackedRow>
      <PartRows form={form} name="attributes" part={attributePart} />
      {kind === "type" && <PartRows form={form} name="required_traits" part={requiredTraitPart} />}
      <PartRows form={form} name="indexes" part={indexPart} />
    </FormDialog>
  );
}

function AclChoice(field: FieldProps<string>) {
  const load = useLoad("acls", async (signal) =>
    mapResult(await readAccessLists(signal), (rows) =>
      rows.map(({ id, name }) => ({ val: id, label: name })),
    ),
  );
  return <LoadedChoice {...field} load={load} placeholder="None" />;
}

const Section = styled("section")(({ theme }) => ({
  "& h3": { ...theme.typography.h3, margin: "4px 0 6px" },
  "& .entry": {
    display: "grid",
    gridTemplateColumns: "minmax(0, 1fr) auto",
    alignItems: "start",
    gap: 8,
    marginBottom: 8,
    padding: "8px 0",
    outline: "none",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& .entry > p": { gridColumn: "1 / -1", margin: 0 },
  "& .entry > button": { marginTop: 22 },
}));

type PartName = "attributes" | "required_traits" | "indexes";

interface PartRowsProps<Name extends PartName> {
  form: Form<Definition>;
  name: Name;
  part: Part<Definition[Name][number]>;
}

/** The attributes, required traits or indexes of a definition that isn't stored yet. */
function PartRows<Name extends PartName>({ form, name, part }: PartRowsProps<Name>) {
  type Row = Definition[Name][number];
  const rows: readonly Row[] = form.values[name];
  const setRows = (next: Row[]) => form.set(name, next as Definition[Name]);
  const addButton = useRef<HTMLButtonElement>(null);
  const remove = (place: number) => {
    setRows(rows.toSpliced(place, 1));
    addButton.current?.focus();
  };
  const { one } = part.names;
  // The first row with a problem takes the focus when the form can't be saved: the whole section can be taller than the dialog.
  const wrong = rows.findIndex((row, place) => problemOf(part, row, rows.slice(0, place)));
  const field = { id: form.idOf(name), tabIndex: -1 };
  return (
    <Section className="whole" aria-label={part.title}>
      <h3>{part.title}</h3>
      {rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: new rows have no id, and their fields hold no state.
        <div key={place} className="entry" {...(place === wrong && field)}>
          {place === wrong && form.errors.has(name) && (
            <FormHelperText error role="alert">
              {form.errors.get(name)}
            </FormHelperText>
          )}
          <part.Fields
            row={row}
            onChange={(edited) => setRows(rows.with(place, edited))}
            owner={form.values}
          />
          <Tooltip title={`Remove ${one}`}>
            <IconButton onClick={() => remove(place)}>
              <TrashIcon size={16} />
            </IconButton>
          </Tooltip>
        </div>
      ))}
      <Button
        ref={addButton}
        startIcon={<PlusIcon size={16} />}
        onClick={() => setRows([...rows, part.newRow])}
      >
        Add {one}
      </Button>
    </Section>
  );
}
