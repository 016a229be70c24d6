import { channel } from "./bundles.ts";
import type { IconName } from "./icons.ts";
import type { PropertyName } from "./properties.ts";
import type { Stencil } from "./stencil-set.ts";
import { paint } from "./views/paint.ts";

/** A kind of task without its view. The icon's color says whether a person or a system does the work. */
export interface TaskKind extends Pick<Stencil, "id" | "title" | "description" | "icon" | "iconColor"> {
  /** Icons that take the place of the first one, by the id that shows them. */
  variants?: Record<string, IconName>;
  /** The properties that the task has in every language. */
  own?: PropertyName[];
}

/** The kinds of task that processes and cases both have. */
export const commonTasks = {
  plain: {
    id: "Task",
    title: "Task",
    description: "Work that nobody in particular does yet.",
    icon: "task",
    iconColor: paint.label,
  },
  user: {
    id: "UserTask",
    title: "User task",
    description: "A person does it, usually in a form.",
    icon: "type_user",
    iconColor: paint.people,
  },
  service: {
    id: "ServiceTask",
    title: "Service task",
    description: "Calls a class or an expression of the engine.",
    icon: "type_service",
    iconColor: paint.service,
    own: [
      "mandatoryinfo",
      "classname",
      "expression",
      "delegateexpression",
      "responsevariablename",
      "fields",
      "exceptions",
      "servicetasktriggerable",
    ],
  },
  script: {
    id: "ScriptTask",
    title: "Script task",
    description: "Runs a script.",
    icon: "type_script",
    iconColor: paint.service,
    own: ["scriptformat", "script", "responsevariablename"],
  },
  mail: {
    id: "MailTask",
    title: "Mail task",
    description: "Sends an e-mail.",
    icon: "type_mail",
    iconColor: paint.service,
    own: [
      "mailtaskheaders",
      "mailtaskto",
      "mailtaskfrom",
      "mailtaskcc",
      "mailtaskbcc",
      "mailtasksubject",
      "mailtasktext",
      "mailtaskhtml",
      "mailtasktextvar",
      "mailtaskhtmlvar",
      "mailtaskcharset",
    ],
  },
  http: {
    id: "HttpTask",
    title: "HTTP task",
    description: "Calls a web service.",
    icon: "type_http",
    iconColor: paint.service,
  },
  content: {
    id: "CMSContentTask",
    title: "Content task",
    description: "Creates, reads or changes a file or folder.",
    icon: "content_task",
    iconColor: paint.document,
    variants: { fileTask: "file_task", folderTask: "content_task" },
  },
  signature: {
    id: "SignatureTask",
    title: "Signature task",
    description: "Has documents signed, or looks after signed ones.",
    icon: "signature_task",
    iconColor: paint.document,
  },
  decision: {
    id: "DecisionTask",
    title: "Decision task",
    description: "Looks the answer up in a decision table.",
    icon: "decisiontask",
    iconColor: paint.service,
    own: ["decisiontablereference"],
  },
  case: {
    id: "CaseTask",
    title: "Case task",
    description: "Starts a case and waits for its end.",
    icon: "casetask",
    iconColor: paint.service,
    own: ["casereference", "inparameters", "outparameters"],
  },
  sendEvent: {
    id: "SendEventTask",
    title: "Send event task",
    description: "Sends an event through a channel.",
    icon: "send_event_task",
    iconColor: paint.service,
    own: ["eventkey", "eventname", "eventinparameters", ...channel],
  },
} satisfies Record<string, TaskKind>;
