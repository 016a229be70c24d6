/*
 * Shows a dialog that creates a workspace from a type, one of its templates and a form for the
 * attributes that the template brings. The choices build on each other: the type decides which
 * templates are loaded, and the template decides the form. On "Create" the form's members are sent
 * to the template's instances, and the new case is opened in the library browser.
 */
import { styled } from "@mui/material";
import { useState } from "react";
import { readText } from "#base/json";
import { ObjectFields, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, createContent, lookUpByName } from "#content/objects";
import { notify } from "#shell/context";
import { expectJson } from "#shell/net";
import {
  Choice,
  DialogFrame,
  LoadStatus,
  type RunningDialog,
  StackedField,
  submitInDialog,
  useLoad,
} from "#shell/widgets";
import { libraryBrowser } from "../browser/library-browser.ts";
import { loadTemplates, loadTypes, templatesPath, type WorkspaceType } from "./workspace-type.ts";

const Body = styled("div")({
  display: "grid",
  gridTemplateColumns: "repeat(2, minmax(0, 1fr))",
  gap: "12px 16px",
  "& > .whole": { gridColumn: "1 / -1" },
});

const own = [textAttribute("name", "Name", { required: true })];

/**
 * The empty value stands for no choice yet and matches the initial state of the type. Names go
 * along with the display names, so two entries with the same label can be told apart.
 */
const choicesOf = (all: readonly WorkspaceType[], placeholder: string) => [
  { val: "", label: placeholder },
  ...all.map(({ name, displayName }) => ({ val: name, label: `${displayName} (${name})` })),
];

/** Creates a workspace in a folder, laid out by a template. */
export default function CreateWorkspaceDialog({
  folder,
  onClose,
}: {
  /**
   * Becomes the parent of the new workspace.
   */
  folder: ContentObject;
  onClose(): void;
}) {
  const [type, setType] = useState("");
  const [chosen, setChosen] = useState("");
  const types = useLoad("types", loadTypes);
  const templatesLoad = useLoad(type, (signal) => loadTemplates(type, signal));
  const templates = templatesLoad.data ?? [];
  // The chosen template belongs to the former type, so it is cleared with it. Otherwise a template
  // of the same name under the new type would be selected unasked.
  const chooseType = (name: string) => {
    setType(name);
    setChosen("");
  };
  // There is nothing to choose from one.
  const template = templates.length === 1 ? templates[0] : templates.find(({ name }) => name === chosen);

  // Until a template is settled the form has the name field alone and an empty type, and "Create"
  // is disabled.
  const form = useObjectForm({
    type: template?.rootType ?? "",
    own,
    attributes: template?.attributes,
    object: {},
    isNew: true,
  });

  const create = async (dialog: RunningDialog) => {
    if (!template) return dialog.stay();
    // The name is taken out of the members because it is sent at the top level and repeated for
    // the root folder.
    const { name, properties = {}, traits } = form.members();
    const data = {
      name,
      root_name: name,
      root_display_name: name,
      parent_folder_id: folder.id,
      properties,
      traits,
    };
    // A template's name can hold characters such as a space or a slash, which would otherwise
    // break the path.
    const path = `${templatesPath(type)}/${encodeURIComponent(template.name)}/instances`;
    const sent = { name, parent_folder_id: folder.id, properties, traits };
    // Describes how to find the workspace by its name and folder. Its `read` is wrapped below to
    // give just the id, so that a case that was looked up and one read from the answer's case_id
    // have the same form.
    const lookup = lookUpByName("/cms/instances/case/cms_case", sent);
    const caseId = await createContent({
      path,
      data,
      expected: expectJson(({ case_id }) => readText(case_id) || null),
      lookup: { ...lookup, read: (row) => lookup.read(row)?.id ?? null },
    });
    // The dialog stays open with what was entered, so that the user can try again.
    if (!caseId.ok) return dialog.stay();
    notify("success", `Created ${name}.`);
    // Opening the case is handed to close as a callback, which leaves its timing to the dialog.
    return dialog.close(() => libraryBrowser.open(caseId.data, "case"));
  };

  return (
    <DialogFrame
      open
      title="Create workspace"
      onClose={onClose}
      main={{
        label: "Create",
        run: (dialog) => submitInDialog(form, dialog, () => create(dialog)),
        disabled: !template || !form.isReady,
      }}
    >
      <Body>
        <StackedField label="Type" required>
          {(field) => (
            <Choice
              {...field}
              autoFocus
              value={type}
              onChange={chooseType}
              choices={choicesOf(types.data ?? [], "Choose a type")}
            />
          )}
        </StackedField>
        <StackedField label="Template" required>
          {(field) => (
            <Choice
              {...field}
              value={template?.name ?? ""}
              onChange={setChosen}
              choices={choicesOf(templates, "Choose a template")}
            />
          )}
        </StackedField>
        <LoadStatus load={types} name="types" />
        <LoadStatus load={templatesLoad} name="templates" />
        <div className="whole">
          <ObjectFields form={form} stacked />
        </div>
      </Body>
    </DialogFrame>
  );
}
