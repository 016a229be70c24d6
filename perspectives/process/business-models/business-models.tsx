/*
 * Puts together the list screen of business models with its import toolbar and row actions. One
 * list, made when the module loads, is shared by the screen and the actions, and those that change
 * something reload it. An imported file is first read, which yields its identity and what it would
 * replace, and is later stored; both steps build the flow in the same way.
 */
import { BriefcaseIcon, PlayIcon, UploadSimpleIcon } from "@phosphor-icons/react";
import type { JsonRecord } from "#base/json";
import { mapResult, type Result } from "#base/result";
import {
  confirmReplacement,
  createModelList,
  deletionAction,
  ModelProperties,
  type ModelVersion,
  modelColumns,
  showJsonAction,
} from "#perspectives/process/models";
import { knownVariables, StartDialog } from "#perspectives/process/process-models";
import { processFamily } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import {
  type Conversion,
  importToolbar,
  type ListAction,
  ListScreen,
  openDialog,
  readJsonFile,
} from "#shell/widgets";
import { DeleteDefinitionDialog, ImportDefinitionDialog } from "./business-dialogs.tsx";
import {
  businessSource,
  type Flow,
  findReplaced,
  flowOf,
  identityOf,
  publishDefinition,
  readDefinition,
  saveDefinition,
} from "./business-requests.ts";

const list = createModelList(businessSource);

/** The service finds keys only as a whole. */
const columns = modelColumns.map((cell) => (cell.id === "key" ? { ...cell, filterOperators: ["eq"] } : cell));

/**
 * The file name is only a fallback for a definition without a name of its own: "Orders.JSON" then
 * gives "Orders". Reading and storing must both use this function, or the replacement check could
 * look for another name than the one that is saved.
 */
const flowIn = (file: File, model: JsonRecord): Flow => flowOf(model, file.name.replace(/\.json$/i, ""));

async function readFile(file: File): Promise<Result<Conversion>> {
  const read = await readJsonFile(file);
  if (!read.ok) return read;
  const flow = flowIn(file, read.data.model);
  // A failed search makes the whole reading fail, so a file never counts as replacing nothing just
  // because the search broke. Two files with the same process_id get the same key, as do two
  // without one that share a name.
  return mapResult(await findReplaced(flow), (replaced) => ({
    ...read.data,
    key: identityOf(flow),
    replaced,
  }));
}

const actions: ListAction<ModelVersion>[] = [
  ...importToolbar({
    // Read when called, because this array is built as the module loads. Only an explicit false
    // hides the import; a missing setting allows it.
    show: () => appContext().config.process.allow_process_model_import !== false,
    jsonDialog: (onClose) => <ImportDefinitionDialog onChanged={list.reload} onClose={onClose} />,
    fileTypes: ".json",
    read: readFile,
    mayReplace: confirmReplacement,
    store: (model, signal, file) => saveDefinition(flowIn(file, model), signal),
    onImported: list.reload,
  }),
  { ...showJsonAction(readDefinition), opens: true },
  {
    id: "publishModel",
    label: "Publish",
    icon: UploadSimpleIcon,
    place: "row",
    // Reloads only after a success.
    run: async (model) => (await publishDefinition(model)) && list.reload(),
  },
  {
    id: "initiateModel",
    label: "Start",
    icon: PlayIcon,
    place: "row",
    // The instance is started by key, not by the id of this row. The id serves only to read the
    // definition from which the known variables are taken, and that happens when the dialog asks
    // for them.
    run: ({ id, key, name }) =>
      openDialog((onClose) => (
        <StartDialog
          name={name}
          family={processFamily}
          definition={{ key }}
          readVariables={async () => mapResult(await readDefinition(id), knownVariables)}
          hint="Publish the model before you start it: instances run as it was last published."
          onClose={onClose}
        />
      )),
  },
  ...[false, true].map((all) =>
    deletionAction(all, (model, onClose) => (
      <DeleteDefinitionDialog model={model} all={all} onChanged={list.reload} onClose={onClose} />
    )),
  ),
];

/** The business models of the tenant. They have no modeler: they come from JSON. */
export default function BusinessModelList() {
  return (
    <ListScreen
      list={list}
      headCells={columns}
      actions={actions}
      names={{ one: "business model", many: "business models" }}
      icon={BriefcaseIcon}
      emptyHint="Import one from JSON."
      details={(model) => ({
        icon: BriefcaseIcon,
        title: model.name,
        tabs: [{ label: "Properties", content: <ModelProperties model={model} /> }],
      })}
    />
  );
}
