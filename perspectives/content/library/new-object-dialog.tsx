import { Box } from "@mui/material";
import { useState } from "react";
import { ObjectFields, TypeChoice, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, createObject } from "#content/objects";
import { notify, useAppContext } from "#shell/context";
import { Choice, DialogFrame, type RunningDialog, StackedField, submitInDialog } from "#shell/widgets";
import { libraryBrowser } from "../browser/library-browser.ts";
import { focusName } from "./focus-name.ts";

const own = [
  textAttribute("name", "Name", { required: true }),
  textAttribute("description", "Description", { hasLines: true }),
];

/** Categories with their own creation dialogs. */
const ownDialogCategories = ["any", "file", "relation", "case"];

interface NewObjectDialogProps {
  folder: ContentObject;
  /** A folder, not any object. */
  isFolder: boolean;
  onClose(): void;
}

/** Creates an object in the open folder. */
export default function NewObjectDialog({ folder, isFolder, onClose }: NewObjectDialogProps) {
  const all = useAppContext((appCtx) => appCtx.cmsCategories);
  const categories = all.filter(({ name }) => !ownDialogCategories.includes(name));
  const [category, setCategory] = useState(
    isFolder ? "folder" : (categories.find(({ name }) => name !== "folder")?.name ?? "folder"),
  );
  const baseTypeOf = (name: string) =>
    categories.find((one) => one.name === name)?.base_type_system_name ?? `cms_${name}`;
  const [type, setType] = useState(baseTypeOf(category));
  const form = useObjectForm({ type, own, object: {}, isNew: true });
  const create = async (dialog: RunningDialog) => {
    const created = await createObject(category, type, { ...form.members(), parent_folder_id: folder.id });
    if (!created.ok) return dialog.stay();
    notify("success", `Created ${created.data.name}.`);
    return dialog.close(() => libraryBrowser.list.select(created.data));
  };
  return (
    <DialogFrame
      open
      title={isFolder ? "Create folder" : "Create object"}
      onClose={onClose}
      main={{
        label: "Create",
        run: (dialog) => submitInDialog(form, dialog, () => create(dialog)),
        disabled: !form.isReady,
      }}
    >
      <Box sx={{ display: "grid", gap: 3 }}>
        {!isFolder && (
          <StackedField label="Category">
            {(field) => (
              <Choice
                {...field}
                value={category}
                choices={categories.map(({ name }) => ({ val: name, label: name }))}
                onChange={(name) => {
                  setCategory(name);
                  setType(baseTypeOf(name));
                }}
              />
            )}
          </StackedField>
        )}
        <StackedField label="Type">
          {(field) => <TypeChoice {...field} category={category} value={type} onChange={setType} />}
        </StackedField>
        <div ref={focusName}>
          <ObjectFields form={form} stacked />
        </div>
      </Box>
    </DialogFrame>
  );
}
