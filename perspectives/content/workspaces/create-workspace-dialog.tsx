import { styled } from "@mui/material";
import { useEffect, useState } from "react";
import { ObjectFields, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, readRecord, readText } from "#content/objects";
import { notify } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { Choice, DialogFrame, StackedField } from "#shell/widgets";
import { libraryBrowser } from "../library/library-browser.ts";
import {
  loadTemplates,
  loadTypes,
  templatesPath,
  type WorkspaceTemplate,
  type WorkspaceType,
} from "./workspace-type.ts";

const Body = styled("div")({
  display: "grid",
  gridTemplateColumns: "repeat(2, minmax(0, 1fr))",
  gap: "12px 16px",
  "& > .whole": { gridColumn: "1 / -1" },
});

const own = [textAttribute("name", "Name", { required: true })];

const choicesOf = (all: readonly WorkspaceType[], unchosen: string) => [
  { val: "", label: unchosen },
  ...all.map(({ name, displayName }) => ({ val: name, label: `${displayName} (${name})` })),
];

/** Creates a workspace in a folder, laid out by a template. */
export default function CreateWorkspaceDialog({
  folder,
  onClose,
}: {
  folder: ContentObject;
  onClose(): void;
}) {
  const [types, setTypes] = useState<readonly WorkspaceType[]>([]);
  const [type, setType] = useState("");
  const [templatesOf, setTemplatesOf] = useState<Record<string, readonly WorkspaceTemplate[]>>({});
  const [chosen, setChosen] = useState("");
  useEffect(() => {
    loadTypes().then(setTypes);
  }, []);

  const chooseType = async (name: string) => {
    setType(name);
    setChosen("");
    if (name === "") return;
    const templates = await loadTemplates(name);
    setTemplatesOf((known) => ({ ...known, [name]: templates }));
  };
  const templates = templatesOf[type] ?? [];
  // There is nothing to choose from one.
  const template = templates.length === 1 ? templates[0] : templates.find(({ name }) => name === chosen);

  const form = useObjectForm({
    type: template?.rootType ?? "",
    own,
    attributes: template?.attributes,
    object: {},
    isNew: true,
  });

  const create = async () => {
    if (!template) return false;
    const { name, properties = {}, traits } = form.members();
    const data = {
      name,
      root_name: name,
      root_display_name: name,
      parent_folder_id: folder.id,
      properties,
      traits,
    };
    const path = `${templatesPath(type)}/${encodeURIComponent(template.name)}/instances`;
    const answer = await request(serviceRequest("post", path, { data, isAction: true }));
    const id = readText(readRecord(answer.data).case_id);
    if (id === "") return false;
    notify("success", `Created ${name}.`);
    onClose();
    await libraryBrowser.open(id, "case");
    return true;
  };

  return (
    <DialogFrame
      open
      title="Create workspace"
      onClose={onClose}
      main={{
        label: "Create",
        run: () => form.submit(create),
        disabled: !template || form.state !== "ready",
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
              choices={choicesOf(types, "Choose a type")}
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
        <div className="whole">
          <ObjectFields form={form} stacked />
        </div>
      </Body>
    </DialogFrame>
  );
}
