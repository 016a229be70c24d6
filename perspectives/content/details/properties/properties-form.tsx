import { styled } from "@mui/material";
import { LockSimpleIcon } from "@phosphor-icons/react";
import { mapResult } from "#base/result";
import { ObjectFields, type ObjectMembers, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, changeObject, contentChanged, readStoredObject } from "#content/objects";
import { notify } from "#shell/context";
import { tokens } from "#shell/theme";
import { SaveBar, saveChanges, useRunSignal } from "#shell/widgets";
import { endEditing } from "../panel-store.ts";
import { editRefusal } from "./edit-refusal.ts";
import { ObjectFacts } from "./object-facts.tsx";
import { SystemRows } from "./system-rows.tsx";

const { systemProperties, label, field } = tokens.width;

const Columns = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  height: "100%",
  containerType: "inline-size",
  "& > .columns": { display: "flex", flex: 1, minHeight: 0 },
  "& > .columns > *": { overflow: "auto", padding: "10px 16px 16px" },
  "& > .columns > div": { flex: 1, minWidth: 0 },
  "& > .columns > aside": {
    flex: "none",
    width: systemProperties,
    borderLeft: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.sunken,
  },
  // In a narrow panel the system properties move below the fields.
  [`@container (width < ${systemProperties + label + 1.5 * field}px)`]: {
    "& > .columns": { display: "block", overflow: "auto" },
    "& > .columns > aside": { width: "auto", border: 0, borderTop: `1px solid ${theme.vars.palette.line}` },
  },
}));

export const Padded = styled("div")({ padding: "14px 16px" });

const Notice = styled("p")(({ theme }) => ({
  display: "flex",
  gap: 8,
  margin: "0 0 10px",
  padding: "9px 14px",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette.warnSoft,
  "& svg": { flex: "none", marginTop: 1, color: theme.vars.palette.warn },
}));

const name = textAttribute("name", "Name", { required: true });
const description = textAttribute("description", "Description", { hasLines: true });

/** Only these have a description of their own. */
const describedCategories = ["file", "relation"];

/** After "Edit" typing can start at once. A user who is moving through the list keeps the focus there. */
function focusFirstField(fields: HTMLElement | null): void {
  const focused = document.activeElement;
  if (focused === document.body || focused?.closest("[data-region=details]"))
    fields?.querySelector("input")?.focus();
}

interface PropertiesFormProps {
  object: ContentObject;
  onSaved(object: ContentObject): void;
}

/** The form for an object's name, attributes and traits; only its values if it can't be changed. */
export function PropertiesForm({ object, onSaved }: PropertiesFormProps) {
  const own = describedCategories.includes(object.category) ? [name, description] : [name];
  const form = useObjectForm({ type: object.type, own, object, isNew: false });
  const runSignal = useRunSignal();
  const store = async (latest: ContentObject, members: ObjectMembers) => {
    // Somebody else has made the same changes.
    if (Object.keys(members).length === 0) {
      contentChanged();
      return true;
    }
    const saved = await changeObject(latest, members);
    if (!saved.ok) return false;
    notify("success", `Saved ${saved.data.name}.`);
    onSaved(saved.data);
    return true;
  };
  const save = async () => {
    const signal = runSignal();
    // A trait that the type has required since is new without any change.
    if (form.changed.length > 0 || form.traits.some(({ isNew }) => isNew)) {
      let stored = object;
      const saved = await saveChanges({
        name: object.name,
        original: form.began,
        edited: form.values,
        fields: form.fields,
        read: async () =>
          mapResult(await readStoredObject(object), (latest) => {
            stored = latest ?? object;
            return latest && form.valuesOf(latest);
          }),
        write: (values, latest) => store(stored, form.members(values, latest)),
        signal,
        onStale: contentChanged,
      });
      if (!saved) return false;
    }
    // Another object may be edited by the time that this one is saved.
    if (!signal.aborted) endEditing();
    return true;
  };
  const refusal = editRefusal(object);
  const notice = refusal && (
    <Notice role="status">
      <LockSimpleIcon size={18} weight="fill" />
      This {object.category} can't be changed now: {refusal}.
    </Notice>
  );
  // If the object is locked during an edit, the entries stay so that they can be saved later.
  if (notice && form.changed.length === 0)
    return (
      <Padded>
        {notice}
        <ObjectFacts object={object} />
      </Padded>
    );
  return (
    <Columns>
      <div className="columns">
        <div ref={focusFirstField}>
          {notice}
          <ObjectFields form={form} />
        </div>
        <aside aria-label="System properties">
          <SystemRows object={object} />
        </aside>
      </div>
      <SaveBar form={form} onSave={save} />
    </Columns>
  );
}
