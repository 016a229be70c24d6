/*
 * Writes two automations into a library folder, each as a JSON file that holds a list of steps.
 * The first list is built at write time, since it needs the id of a workflow model in the store,
 * while the second is constant. The button and the second file share one fixed id, which is how
 * the button finds its automation.
 */
import type { Store } from "#sandbox/kernel";
import { fill } from "#sandbox/models/sketch";
import { Subscriptions } from "#sandbox/services/cms";
import { modelsIn } from "#sandbox/services/workflow-records";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

const input = (name: string, type: string, value: string) => ({ name, type, value });

/**
 * Holds the text ${currentId}, not a value. Three steps in the two automations share this object.
 */
const currentFile = input("file", "file", fill("currentId"));

/**
 * A function, because the model's id is known only when the store is read. The numbers that begin
 * the expressions are positions in this list: 0 is the capture step and 1 the workflow step. A
 * step put in front would shift them, so the expressions would have to change too.
 */
const classifyAndSign = (modelId: string) => [
  { runAction: "capture", variableMappings: [currentFile] },
  {
    runAction: "workflow",
    componentName: `nw-classify-document|${modelId}`,
    componentAsync: true,
    componentWait: true,
    componentWaitTime: 1,
    refreshVar: "Status",
    variableMappings: [input("fileId", "string", fill("0.capture.fileId"))],
  },
  { runAction: "signature", variableMappings: [input("file", "file", fill("1.workflow.fileId.capture"))] },
];

const privacyCheck = [
  { runAction: "vigilor", variableMappings: [currentFile] },
  {
    runAction: "quarrow",
    variableMappings: [
      currentFile,
      input("endPoint", "string", "detect"),
      input("action", "string", "language"),
    ],
  },
  {
    runAction: "output",
    variableMappings: [
      input("document", "string", fill("currentFileName")),
      input("reason", "string", `${fill("userInput")}|Routine check`),
      input("risks", "json", fill("0.vigilor.json")),
      input("language", "json", fill("1.vigilor.json")),
    ],
  },
];

/** A row button of the library that runs the second automation. */
export const privacyCheckButton = {
  category: "file",
  mimeType: "application/pdf",
  title: "Privacy check",
  icon: "magic",
  automationId: "a0700000-0000-4000-a000-000000000002",
};

/** Puts two automations into the library. The sample processes must be there. */
export function writeAutomations(store: Store): void {
  const subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
  const writer = new ContentWriter(subscription, new Date(), 2302);
  // Used for the folder and both files, so that they carry the same time and author.
  const details = { at: writer.time(20), by: "m.keller" };
  const folder = writer.folder("Automations", writer.root, details);
  const write = (id: string, name: string, steps: object[]) =>
    writer.put(
      {
        id,
        category: "file",
        type: "cms_file",
        name,
        parent_folder_id: folder.id,
        version_no: "1.0",
        version_label: ["first"],
        renditions: [writer.jsonRendition(`${name}.json`, steps)],
      },
      { ...details, description: "Automation for KZR Lumetry" },
    );
  // Searches by key, because the automation needs the id that belongs to it. This has to run after
  // the processes are stored; without a match, the component name ends at its bar.
  const model = [...modelsIn(store).values()].find(({ key }) => key === "nw-classify-document");
  write(writer.id(), "Classify and sign", classifyAndSign(model?.id ?? ""));
  // Id and title come from the button itself, so the file and the button can't drift apart.
  write(privacyCheckButton.automationId, privacyCheckButton.title, privacyCheck);
}
