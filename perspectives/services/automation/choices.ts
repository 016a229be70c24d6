/** What the editor offers for a step's inputs. */
import {
  type QuarrowChoice,
  quarrowActions,
  quarrowEndpoints,
  quarrowParameters,
} from "#perspectives/services/clients/risk";
import { placeholder, type SessionName, sessionNameOf, sessionNames, variableKinds } from "./references.ts";
import { type AutomationStep, mappingValue, type Steps } from "./steps.ts";

/** The choices for a setting of a text-mining step; none for its file. */
export function quarrowChoices(name: string, step: AutomationStep): readonly QuarrowChoice[] {
  if (name === "endPoint") return quarrowEndpoints;
  if (name === "action") return quarrowActions(mappingValue(step, "endPoint"), "step");
  return name === "parameter" ? quarrowParameters(mappingValue(step, "action")) : [];
}

export interface Suggestion {
  value: string;
  hint: string;
}

const sessionHints: Record<SessionName, string> = {
  userInput: "Asked before the run",
  token: "Your access token",
  tenantId: "Tenant ID",
  userName: "Your name",
  currentId: "The current object",
  currentFileName: "File name of the current object",
  baseUrl: "Address of the platform",
  cssUrl: "Address of the storage service",
};

/** What a step is given for a value: the meaning of a session placeholder, else the value as it stands. */
export function describeValue(value: string): string {
  const name = sessionNameOf(value);
  return name ? sessionHints[name] : value;
}

/** The placeholders and references that an input of the step at `position` can use. */
export function suggestValues(steps: Steps, position: number, isFile: boolean): Suggestion[] {
  const session = isFile ? (["currentId", "userInput"] as const) : sessionNames;
  return [
    ...session.map((name) => ({ value: placeholder(name), hint: sessionHints[name] })),
    { value: placeholder(-1, "cms", "json"), hint: "JSON of the current object" },
    ...steps.slice(0, position).flatMap((step, index) =>
      resultsOf(step, isFile).map(([path, hint]) => ({
        value: placeholder(index, path),
        hint: `Step ${index}: ${hint}`,
      })),
    ),
  ];
}

type Offer = [path: string, hint: string];

function resultsOf({ runAction, variableMappings }: AutomationStep, isFile: boolean): Offer[] {
  const answerOf = (service: string): Offer[] => [
    [`${service}.json`, "the answer"],
    ...(isFile ? [] : [[`${service}.currentFileName`, "the file name"] satisfies Offer]),
  ];
  switch (runAction) {
    case "capture":
      return [["capture.fileId", "the capture file"], ...answerOf("capture")];
    case "css":
      return [["css.blobId", "the stored file"], ...answerOf("css")];
    case "workflow":
      return [
        ["workflow.json", "the instance"],
        ...variableMappings.flatMap(({ name }): Offer[] =>
          isFile
            ? [...variableKinds].map(([extra, kind]) => [`workflow.${name}.${extra}`, `${name} as ${kind}`])
            : [[`workflow.${name}`, `the variable ${name}`]],
        ),
      ];
    case "output":
      return [];
    default:
      // Text mining and signature have no word of their own; this one gives any step's answer.
      return answerOf("vigilor");
  }
}
