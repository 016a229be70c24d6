import { isRecord } from "../model/json-value.ts";
import type { XmlElement } from "../xml/index.ts";
import type { BpmnFile } from "./bpmn-file.ts";
import { attribute, flag, type Slot, text } from "./slot.ts";

/** Stands where BPMN wants a namespace and the model has none. */
export const noNamespace = "http://lumetry/process";

/** Whether we wrote the process: it names the canvas. */
export const isOwn = (process: XmlElement): boolean => process.get("lumetry:canvas") !== undefined;

/** A list of messages, signals or escalations, which BPMN keeps outside the process. */
const definitions = (property: string, root: string, more: Record<string, string> = {}): Slot => ({
  property,
  read: (_, file) => {
    const list = file.roots(root).flatMap((element) => {
      const { id } = element;
      return id ? { id, name: nameOf(root, file, id), ...more } : [];
    });
    return list.length > 0 ? list : undefined;
  },
  write: (_, value, file) => {
    for (const item of Array.isArray(value) ? value : []) {
      if (isRecord(item) && typeof item.id === "string" && file.isFree(item.id)) {
        const name = typeof item.name === "string" ? item.name : "";
        file.addRoot(root, { id: file.claimId(item.id), name });
      }
    }
  },
});

function nameOf(root: string, file: BpmnFile, id: string): string {
  const element = file.find(id);
  return element?.get("name") ?? element?.get(`${root}Code`) ?? id;
}

/** Properties of the canvas, kept in the process. */
export const processSlots: Slot[] = [
  // Given already when the process gets its element.
  { ...text("process_id", attribute("id")), write: () => {} },
  flag("isexecutable", attribute("isExecutable")),
  {
    property: "process_namespace",
    read: (process, { definitions }) => {
      const said = definitions.get("targetNamespace");
      return isOwn(process) && said && said !== noNamespace ? said : undefined;
    },
    write: (_, value, { definitions }) => {
      // The modeler holds the whole record of a namespace while it is open.
      const id = isRecord(value) ? value.id : value;
      if (typeof id === "string" && id) definitions.set("targetNamespace", id);
    },
  },
  {
    // Other tools refer to a file's parts by it. It names no namespace of the platform, which would have forms.
    property: "othernamespace",
    read: (process, { definitions }) =>
      isOwn(process) ? undefined : definitions.get("targetNamespace") || undefined,
    write: (_, value, { definitions }) => {
      if (typeof value === "string" && value) definitions.set("targetNamespace", value);
    },
  },
  definitions("messagedefinitions", "message"),
  definitions("signaldefinitions", "signal", { scope: "global" }),
  definitions("escalationdefinitions", "escalation"),
];
