/*
 * Lets the user pick a source, a target and a type, fill in the attributes of that type, and
 * create the relation. The dialog opens with the present object as source. Choosing an end opens a
 * folder picker over the dialog, whose pick goes into `chosen`. On Create, the form's submission
 * runs `create`, which resolves both ends to the versions meant before it sends anything.
 */
import { styled } from "@mui/material";
import { useState } from "react";
import { ObjectFields, TypeChoice, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, createObject, readMeantVersion } from "#content/objects";
import { FolderPicker } from "#perspectives/content/browser";
import { notify } from "#shell/context";
import { DialogFrame, type RunningDialog, StackedField, submitInDialog } from "#shell/widgets";
import { ObjectChoice } from "./object-choice.tsx";

const Body = styled("div")({
  display: "grid",
  gridTemplateColumns: "repeat(2, minmax(0, 1fr))",
  gap: "12px 16px",
  "& > .whole": { gridColumn: "1 / -1" },
});

const own = [
  textAttribute("name", "Name", { required: true }),
  textAttribute("display_name", "Display name"),
  textAttribute("description", "Description", { hasLines: true }),
];

/**
 * The values of `end` are also the keys of `chosen`, and `as const` keeps them literal so that
 * `End` can be derived from them.
 */
const ends = [
  { end: "source", label: "Source" },
  { end: "target", label: "Target" },
] as const;

type End = (typeof ends)[number]["end"];

interface CreateRelationDialogProps {
  /** Where the relation starts, unless another object is chosen. */
  object: ContentObject;
  onClose(): void;
}

/** Relates two objects. */
export default function CreateRelationDialog({ object, onClose }: CreateRelationDialogProps) {
  const [type, setType] = useState("cms_relation");
  const [chosen, setChosen] = useState<Record<End, ContentObject | null>>({ source: object, target: null });
  // The end being picked, which also keeps the picker open; null closes it.
  const [picked, setPicked] = useState<End | null>(null);
  // Starts beside the present object and outlives the picker, so the second pick begins in the
  // folder where the first one ended.
  const [folder, setFolder] = useState({ id: object.parent_folder_id });
  const form = useObjectForm({ type, own, object: {}, isNew: true });
  const { source, target } = chosen;

  const create = async (dialog: RunningDialog) => {
    const from = source && (await readMeantVersion(source));
    const to = target && (await readMeantVersion(target));
    // Without both versions, or after an abort, the dialog stays open and no relation is created.
    if (!from || !to || dialog.signal.aborted) return dialog.stay();
    // The order of the spread matters. The name serves as display name unless the members bring
    // their own, and `source` and `target` come last so that no attribute can replace them.
    const members = form.members();
    const relation = await createObject("relation", type, {
      display_name: members.name,
      ...(type !== "cms_relation" && { properties: {} }),
      ...members,
      source: from.id,
      target: to.id,
    });
    if (relation.ok) notify("success", `${from.name} is related to ${to.name}.`);
    return dialog.closeIf(relation.ok);
  };

  return (
    <DialogFrame
      open
      title="Create relation"
      hasEntries={source !== object || target !== null || form.changed.length > 0}
      onClose={onClose}
      main={{
        label: "Create",
        run: (dialog) => submitInDialog(form, dialog, () => create(dialog)),
        disabled: !source || !target || !form.isReady,
      }}
    >
      <Body>
        {ends.map(({ end, label }) => (
          <StackedField key={end} label={label} required>
            {({ id }) => (
              <ObjectChoice id={id} label={label} object={chosen[end]} onChoose={() => setPicked(end)} />
            )}
          </StackedField>
        ))}
        <div className="whole">
          <StackedField label="Type">
            {(field) => <TypeChoice {...field} category="relation" value={type} onChange={setType} />}
          </StackedField>
        </div>
        <div className="whole">
          <ObjectFields form={form} stacked />
        </div>
      </Body>
      {picked && (
        <FolderPicker
          showSelect={picked}
          title={`Select ${picked}`}
          lastFolder={folder}
          setLastFolder={setFolder}
          selectObject={(one) => setChosen({ ...chosen, [picked]: one })}
          onClose={() => setPicked(null)}
        />
      )}
    </DialogFrame>
  );
}
