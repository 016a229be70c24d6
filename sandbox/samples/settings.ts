import type { Properties } from "#sandbox/models/bpmn";
import { fill } from "#sandbox/models/sketch";
import { type SampleForm, versionIdOf } from "./forms/form-writer.ts";

/** Settings of steps, in the form that the modeler's editors write. */

/** Variables that every instance begins with. */
export const dataObjects = (values: Record<string, unknown>): Properties => ({
  dataproperties: {
    items: Object.entries(values).map(([name, value], index) => ({
      dataproperty_id: `new_data_object_${index + 1}`,
      dataproperty_name: name,
      dataproperty_type: typeNames[typeof value] ?? "json",
      dataproperty_value: typeof value === "object" ? JSON.stringify(value) : String(value),
      dataproperty_istransient: false,
      dataproperty_encryptData: false,
      readable: true,
      writable: true,
    })),
  },
});

const typeNames: Record<string, string> = { string: "string", number: "double", boolean: "boolean" };

/** One person, or whoever of a group takes the task. */
export const assignedTo = (assignee: string, groups: string[] = []): Properties => ({
  assignment: {
    assignment: {
      assignee,
      candidateUsers: [{ value: "" }],
      candidateGroups: groups.map((value) => ({ value })),
      type: "static",
      initiatorCanCompleteTask: false,
    },
  },
  tasktype: "default",
});

/** Several people, each with a task of their own. */
export const assignedToEach = (assignees: string[], type: "Parallel" | "Sequential"): Properties => ({
  assignment: {
    assignment: {
      assignee: fill("assignment.assignee"),
      candidateUsers: [{ value: fill("assignment.candidateUsers") }],
      candidateGroups: [{ value: fill("assignment.candidateGroups") }],
    },
  },
  tasktype: "default",
  multiinstance_type: type,
  multiinstance_variable: "assignment",
  multiinstance_collection_class: "$JSONHANDLER",
  multiinstance_collection: JSON.stringify(
    assignees.map((assignee) => ({ assignee, candidateUsers: "", candidateGroups: "" })),
  ),
});

/** Names no data variable, so that the form's fields are the instance's own variables. */
export const showsForm = (form: SampleForm): Properties => ({
  formkeydefinition: form.id,
  formversionid: versionIdOf(form, 1),
});

export const outcomes = (variable: string, ...names: string[]): Properties => ({
  outcomevariable: variable,
  possibleoutcomes: names.join(","),
});

/** Asks a service with the rights of whoever started the instance. */
export const get = (url: string, prefix: string): Properties => ({
  httptaskrequestmethod: "GET",
  httptaskrequesturl: url,
  httptaskresultvariableprefix: prefix,
  httptasksaveresponseasjson: true,
  authenticationdetails: { useCurrentAuthToken: true },
});

export const mail = (to: string, subject: string, text: string): Properties => ({
  mailtaskto: to,
  mailtaskfrom: "claims@nw.example",
  mailtasksubject: subject,
  mailtasktext: text,
});

export const script = (text: string): Properties => ({ scriptformat: "javascript", script: text });
