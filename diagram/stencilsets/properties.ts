/*
 * Holds the table of properties that stencils pick from by key, together with the types that check
 * it. Small helpers build the entries: they set the tab or hide the property, then spread the
 * entry's own details last, so that defaults, view references and choices stand beside the title.
 * In stencil-set.ts, `buildStencilSet` gathers the keys that a set's stencils list and
 * `packageJson` turns each into a package of one property, with translation keys in place of the
 * English texts. An entry that no stencil of a set lists therefore adds nothing to that set's
 * document.
 */
import type { PropertyJson } from "./format.ts";

/** What a property holds: it chooses the editor in the panel, and for some types what the view does. */
type PropertyType =
  | "acl-action"
  | "acl-permissions"
  | "agent-input-mapping"
  | "agent-source"
  | "agent-workflow-id"
  | "assignment"
  | "async-callback-details"
  | "boolean"
  | "calledelementtype"
  | "cancelactivity"
  | "capture-operation"
  | "capture-parentactiontype"
  | "capture-routingkind"
  | "capture-tasklevel"
  | "case-category-option"
  | "case-http-request-method"
  | "case-multiinstance"
  | "case-reference"
  | "category-operation"
  | "choice"
  | "condition-expression"
  | "data-properties"
  | "decisiontable-reference"
  | "duedate"
  | "escalation-definitions"
  | "escalation-ref"
  | "event-channel-type"
  | "event-correlation-parameters"
  | "event-in-parameters"
  | "event-listeners"
  | "event-out-parameters"
  | "exceptions"
  | "execution-listeners"
  | "fields"
  | "form-properties"
  | "groupheader"
  | "httptask-base64encoded"
  | "httptask-saveasjson"
  | "httptask-transient-conditional"
  | "in-parameters"
  | "mandatoryinfo"
  | "message-definitions"
  | "message-ref"
  | "namespace"
  | "oauth2-details"
  | "ordering"
  | "out-parameters"
  | "plan-item-lifecycle-listeners"
  | "planitem-dropdown"
  | "process-historylevel"
  | "process-reference"
  | "seperatorheader"
  | "sequenceflow-order"
  | "signal-definitions"
  | "signal-ref"
  | "signature-document-configuration"
  | "signature-operation"
  | "signature-signers-configuration"
  | "string"
  | "task-listeners"
  | "task-permissions"
  | "tasknature"
  | "text"
  | "transition-event"
  | "trigger-mode"
  | "user-task-form"
  | "variable-aggregations"
  | "workflow-category-option"
  | "workflow-http-request-method"
  | "workflow-multiinstance";

/** A property with its English texts. Its id in models is the key in the table below, unless it names one. */
export interface PropertyDefinition extends Omit<PropertyJson, "id" | "type"> {
  /**
   * Needed where two entries must share one place in a model but differ in type, view or default.
   * `packageJson` falls back to the table key only when this is undefined. `multiinstance_type`
   * and `casemultiinstance` both end up with the id `multiinstance_type`, yet come in the packages
   * `multiinstance_typepackage` and `casemultiinstancepackage`, so their texts stay apart too. A
   * stencil should list only one entry of such a group, or it gets two properties with the same
   * id. For an entry with an id of its own, that id is what must stay stable for stored models.
   */
  id?: string;
  /**
   * Redeclared with the union above, so a misspelt type in the table fails to compile; a new type
   * has to be added to the union first. `packageJson` passes the value on unchanged, so it reaches
   * the editor exactly as written here. Entries that share an id may still differ in it:
   * `category` has `workflow-category-option` and `casecategory` has `case-category-option`, both
   * under the id `category`.
   */
  type: PropertyType;
  /**
   * Never reaches the document as it stands: `packageJson` notes it in `texts` and writes a key
   * instead. For `name` that key is BPMN.PROPERTYPACKAGES.NAMEPACKAGE.NAME.TITLE, noted with the
   * text "Name". Descriptions go the same way if they aren't empty, and items use their value in
   * capitals, so the item None of `associationdirection` ends in .NONE and falls back to its value
   * when it has no title. An item must not have the value "title" or "description", since its key
   * would then be that of the property's own text.
   */
  title: string;
}

/**
 * What an entry may add beyond the arguments that the helpers take. `isBasic` is left out because
 * the choice of helper decides the tab: `basic` sets it to true and `advanced` leaves it unset,
 * and a literal that names it in the details doesn't compile. `visible` stays allowed, and as
 * details are spread last, a `visible: true` given to `hidden` would win over its false. The
 * helpers default to an empty object, so every field left here has to be optional; a new required
 * one would have to become an argument or join the omitted names.
 */
type Details = Omit<PropertyDefinition, "type" | "title" | "isBasic">;

/** On the Basic tab. */
const basic = (type: PropertyType, title: string, details: Details = {}): PropertyDefinition => ({
  type,
  title,
  isBasic: true,
  ...details,
});

/** On the Advanced tab. */
const advanced = (type: PropertyType, title: string, details: Details = {}): PropertyDefinition => ({
  type,
  title,
  ...details,
});

/** Shown only when another property asks for it, or written by other editors alone. */
const hidden = (type: PropertyType, title: string, details: Details = {}): PropertyDefinition =>
  basic(type, title, { visible: false, ...details });

/** The condition of the switch before it. */
const rule = (title: string) => advanced("string", title, { description: "An expression. Empty: always." });

/**
 * Every property that a stencil can have. Stored models hold these keys, so a key never changes; and a key that
 * an editor writes must stand here, or the value from the last load would win over the edit.
 */
export const properties = {
  // General
  generalgroupheader: basic("groupheader", "General"),
  overrideid: basic("string", "Id", {
    description: "Names the element for the engine and in expressions. Empty: a generated id.",
  }),
  name: basic("string", "Name", { refToView: ["text_name"] }),
  detailsgroupheader: basic("groupheader", "Details"),
  documentation: advanced("text", "Documentation"),

  // Execution
  executiongroupheader: advanced("groupheader", "Execution"),
  executionlisteners: advanced("execution-listeners", "Execution listeners", {
    isJson: true,
    description: "What runs when the element starts or ends.",
  }),
  asynchronousdefinition: advanced("boolean", "Asynchronous", {
    description: "The engine saves its state before the element and goes on in the background.",
  }),
  exclusivedefinition: advanced("boolean", "Exclusive", {
    value: true,
    description: "No other background job of the same instance runs at the same time.",
  }),
  isforcompensation: advanced("boolean", "For compensation", {
    refToView: ["compensation"],
    description: "Runs only to undo what another activity did.",
  }),
  skipexpression: advanced("string", "Skip expression", {
    description: "An expression. While it is true, the element is passed over.",
  }),
  responsevariablename: basic("string", "Response variable", {
    description: "The variable that takes the result.",
  }),
  authenticationdetails: basic("oauth2-details", "Authentication"),

  // Several instances of one activity
  multiintsancegroupheader: advanced("groupheader", "Multi-instance"),
  multiinstance_type: advanced("workflow-multiinstance", "Multi-instance type", {
    refToView: ["multiinstance"],
    description: "Runs the activity several times, one after the other or all at once.",
  }),
  multiinstance_cardinality: advanced("string", "Cardinality", {
    description: "How many instances run: a number or an expression.",
  }),
  multiinstance_collection: advanced("string", "Collection", {
    description: "The list with one entry for each instance.",
  }),
  multiinstance_variable: advanced("string", "Element variable", {
    description: "The variable that holds an instance's entry.",
  }),
  multiinstance_collection_class: advanced("string", "Collection handler", {
    description: "Reads the collection when it isn't a plain list.",
  }),
  multiinstance_condition: advanced("string", "Completion condition", {
    description: "An expression. Once it is true, the remaining instances are left out.",
  }),
  variableaggregations: advanced("variable-aggregations", "Variable aggregations", {
    description: "Collects variables of all instances in one.",
  }),

  // The process
  process_id: basic("string", "Process id", {
    required: true,
    description: "The key under which the process is deployed.",
  }),
  process_version: basic("string", "Version"),
  process_namespace: basic("namespace", "Namespace"),
  process_historylevel: advanced("process-historylevel", "History level", {
    description: "How much the engine keeps of each run.",
  }),
  dataproperties: basic("data-properties", "Data objects", {
    isJson: true,
    description: "Variables that every instance starts with.",
  }),
  process_potentialstarteruser: advanced("string", "Potential starter users", {
    description: "Who may start the process, separated by commas.",
  }),
  process_potentialstartergroup: advanced("string", "Potential starter groups", {
    description: "Whose members may start the process, separated by commas.",
  }),
  signaldefinitions: advanced("signal-definitions", "Signal definitions", { isJson: true }),
  messagedefinitions: advanced("message-definitions", "Message definitions", { isJson: true }),
  escalationdefinitions: advanced("escalation-definitions", "Escalation definitions", { isJson: true }),
  processduedate: advanced("duedate", "Due date", { id: "duedatedefinition", isJson: true }),
  isasynchistoryenable: advanced("boolean", "Asynchronous history", {
    isJson: true,
    description: "History is written in the background.",
  }),
  isexecutable: advanced("boolean", "Executable", { isJson: true, value: true }),
  eventlisteners: advanced("event-listeners", "Event listeners", {
    isJson: true,
    description: "What runs on events of the engine.",
  }),
  aclpermissions: advanced("acl-permissions", "Access lists", { isJson: true }),

  // Events
  initiator: basic("string", "Initiator", {
    description: "The variable that names who started the process.",
  }),
  mandatoryinfo: basic("mandatoryinfo", "At least one input is required."),
  timeduration: basic("string", "Duration", { description: "Waits this long, such as PT5M or P2D." }),
  timedate: basic("string", "Date", { description: "Waits until then, such as 2030-01-31T08:00:00Z." }),
  timecycle: basic("string", "Cycle", { description: "Comes again and again, such as R3/PT10H." }),
  messageref: basic("message-ref", "Message"),
  signalref: basic("signal-ref", "Signal"),
  escalationref: basic("escalation-ref", "Escalation"),
  errorref: basic("string", "Error code", { description: "Empty on a catching event: any error." }),
  condition: basic("string", "Condition", {
    description: "An expression. The event occurs once it is true.",
  }),
  activityref: basic("string", "Activity", {
    description: "The activity to undo. Empty: all that are completed.",
  }),
  cancelactivity: basic("cancelactivity", "Cancel activity", {
    value: "true",
    refToView: ["frame"],
    description: "The event stops the activity that it sits on.",
  }),
  isinterrupting: basic("cancelactivity", "Interrupting", {
    value: "true",
    refToView: ["frame"],
    description: "In an event sub-process: the event stops all else around it.",
  }),

  // The event registry
  eventkey: basic("string", "Event key"),
  eventname: basic("string", "Event name"),
  eventinparameters: basic("event-in-parameters", "Event mapping", {
    description: "Which variables go into the event.",
  }),
  eventoutparameters: basic("event-out-parameters", "Event mapping", {
    description: "Which variables take the event's values.",
  }),
  eventcorrelationparameters: basic("event-correlation-parameters", "Correlation", {
    description: "Only events with these values count.",
  }),
  channelkey: advanced("string", "Channel key"),
  channelname: advanced("string", "Channel name"),
  channeldestination: advanced("string", "Destination", { description: "The queue, topic or address." }),
  channeltype: advanced("event-channel-type", "Channel type"),
  keydetectionfixedvalue: advanced("string", "Event key as fixed value"),
  keydetectionjsonfield: advanced("string", "Event key from JSON field"),
  keydetectionjsonpointer: advanced("string", "Event key from JSON pointer"),

  // Connections and gateways
  conditionexpression: basic("condition-expression", "Condition", {
    description: "The flow is taken when this is true.",
  }),
  conditiontype: hidden("string", "Condition type"),
  showdiamondmarker: hidden("boolean", "Condition marker", { refToView: ["conditional"] }),
  defaultflow: basic("boolean", "Default flow", {
    refToView: ["default"],
    description: "Taken when no other flow is.",
  }),
  sequencefloworder: basic("sequenceflow-order", "Flow order", {
    description: "The order in which the conditions are tested.",
  }),
  associationdirection: basic("choice", "Direction", {
    value: "None",
    items: [
      { value: "None", title: "None" },
      { value: "One", title: "One", refToView: ["arrowend"] },
      { value: "Both", title: "Both", refToView: ["arrowend", "arrowstart"] },
    ],
  }),

  // Lanes and notes
  // Without its caption a lane is invisible, and clicks go to its pool.
  showcaption: hidden("boolean", "Show caption", {
    value: true,
    refToView: ["text_name", "header", "bg_frame"],
  }),
  text: basic("string", "Text", { refToView: ["text_name"] }),

  // User tasks
  assignment: basic("assignment", "Assignment", { description: "Who does the task." }),
  formversionid: basic("user-task-form", "Form"),
  formdatavariablename: hidden("string", "Form data variable"),
  formkeydefinition: hidden("string", "Form key"),
  formproperties: advanced("form-properties", "Form properties"),
  taskduedate: basic("duedate", "Due date", { id: "duedatedefinition" }),
  tasknature: advanced("tasknature", "Task nature", { description: "Ties the task to another user task." }),
  tasktype: hidden("string", "Task type"),
  outcomevariable: hidden("string", "Outcome variable"),
  possibleoutcomes: hidden("string", "Possible outcomes"),
  includeagentsdetails: basic("boolean", "Include agents' details", {
    description: "Lets the task know which agents come before it.",
  }),
  tasklisteners: advanced("task-listeners", "Task listeners", {
    description: "What runs when the task is created, assigned or completed.",
  }),

  // Service, script, mail and HTTP tasks
  classname: basic("string", "Class"),
  expression: basic("string", "Expression"),
  delegateexpression: basic("string", "Delegate expression", {
    description: "An expression that gives the object to call.",
  }),
  fields: advanced("fields", "Fields", { description: "Values that the class is given." }),
  exceptions: advanced("exceptions", "Exceptions", {
    description: "Turns exceptions into error codes, by class.",
  }),
  servicetasktriggerable: advanced("boolean", "Triggerable", {
    description: "After the call the task waits until it is triggered.",
  }),
  scriptformat: basic("string", "Script language", { value: "javascript" }),
  script: basic("text", "Script"),
  mailtaskheaders: basic("text", "Headers"),
  mailtaskto: basic("string", "To"),
  mailtaskfrom: basic("string", "From"),
  mailtaskcc: basic("string", "Cc"),
  mailtaskbcc: basic("string", "Bcc"),
  mailtasksubject: basic("string", "Subject"),
  mailtasktext: basic("text", "Text"),
  mailtaskhtml: basic("text", "HTML"),
  mailtasktextvar: basic("string", "Text variable", { description: "The variable that holds the text." }),
  mailtaskhtmlvar: basic("string", "HTML variable", { description: "The variable that holds the HTML." }),
  mailtaskcharset: basic("string", "Character set"),
  httptaskrequestmethod: basic("workflow-http-request-method", "Method", { value: "GET" }),
  httptaskrequesturl: basic("string", "URL"),
  httptaskrequestheaders: basic("text", "Headers", { description: "One a line, as name: value." }),
  httptaskrequestbody: basic("text", "Body"),
  httptaskrequesttimeout: basic("string", "Timeout", { description: "In milliseconds." }),
  httptaskresultvariableprefix: basic("string", "Result prefix", {
    description: "Begins the names of the variables that take the response.",
  }),
  httptasksaveresponseasbase64encoded: advanced("httptask-base64encoded", "Response as base64"),
  httptasksaveresponseasjson: advanced("httptask-saveasjson", "Response as JSON"),
  httptasksaveresponseparameterstransient: advanced("httptask-transient-conditional", "Transient response", {
    description: "The response is gone after the next wait state.",
  }),

  // Calls of other models
  decisiontablereference: basic("decisiontable-reference", "Decision table"),
  casereference: basic("case-reference", "Case"),
  processreference: basic("process-reference", "Process"),
  calledelementtype: basic("calledelementtype", "Called element type", { value: "key" }),
  calledelement: basic("string", "Called element", {
    description: "The key or id of the process to call; an expression may give it.",
  }),
  inparameters: basic("in-parameters", "In parameters", {
    description: "Variables handed over at the start.",
  }),
  outparameters: basic("out-parameters", "Out parameters", {
    description: "Variables taken back at the end.",
  }),

  // Ad-hoc sub-processes
  ordering: basic("ordering", "Ordering", { value: "Parallel" }),
  completioncondition: basic("string", "Completion condition", {
    description: "An expression. Once it is true, the sub-process ends.",
  }),
  cancelremaininginstances: basic("boolean", "Cancel remaining instances", {
    value: true,
    description: "What still runs is stopped when the completion condition holds.",
  }),

  // Agent tasks
  agentsource: basic("agent-source", "Agent"),
  agentinputmapping: basic("agent-input-mapping", "Input mapping"),
  agentworkflowid: advanced("agent-workflow-id", "Agent workflow id"),

  // Content tasks
  category: basic("workflow-category-option", "Category", { refToView: ["category-option"] }),
  contentoperation: basic("category-operation", "Operation", { id: "operation" }),
  fileid: hidden("string", "File id"),
  filename: hidden("string", "File name"),
  filedescription: hidden("string", "File description"),
  filecontent: hidden("text", "File content"),
  parentfolderid: hidden("string", "Parent folder id"),
  folderid: hidden("string", "Folder id"),
  foldername: hidden("string", "Folder name"),
  folderdescription: hidden("string", "Folder description"),
  aclid: hidden("string", "Access list id"),
  identityid: hidden("string", "Identity id"),
  email: hidden("string", "E-mail"),
  permissions: hidden("string", "Permissions"),
  aclaction: hidden("acl-action", "Access action"),

  // Signature tasks
  signaturedetailsgroupheader: basic("groupheader", "Signature"),
  signaturedetailsheadersepeartor: basic("seperatorheader", "Signature separator"),
  signatureoperation: basic("signature-operation", "Operation"),
  signaturesigners: hidden("signature-signers-configuration", "Signers"),
  filefromurl: hidden("signature-document-configuration", "Document"),
  documenturl: hidden("string", "Document URL"),
  documentid: hidden("string", "Document id"),
  signatureid: hidden("string", "Signature id"),
  eventscallbackurl: hidden("string", "Events callback URL"),
  externalid: hidden("string", "External id"),
  forcedelete: hidden("boolean", "Force delete"),
  signaturetriggerable: hidden("boolean", "Triggerable"),
  subject: hidden("string", "Subject"),
  message: hidden("string", "Message"),
  docname: hidden("string", "Document name"),
  linkexpiredays: hidden("string", "Link expires after days"),
  autoexpiredays: hidden("string", "Request expires after days"),
  autodeletedays: hidden("string", "Deleted after days"),
  isbase64filecontent: hidden("boolean", "Content is base64"),
  executionheaderseperator: advanced("seperatorheader", "Execution separator"),

  // Capture tasks
  captureoperation: basic("capture-operation", "Operation", { id: "operation" }),
  tasklevel: hidden("capture-tasklevel", "Task level"),
  requestitems: hidden("string", "Request items"),
  parentactiontype: hidden("capture-parentactiontype", "Parent action type"),
  routingkind: hidden("capture-routingkind", "Routing"),
  routetousers: hidden("string", "Route to users"),
  sendnotification: hidden("boolean", "Send notification"),
  taskpermissions: hidden("task-permissions", "Task permissions"),
  includeocrdata: hidden("string", "Include OCR data"),
  enabledocumentseparation: hidden("string", "Separate documents"),
  ocrenginename: hidden("string", "OCR engine"),
  countryname: hidden("string", "Country"),
  reportocrdata: hidden("string", "Report OCR data"),
  project: hidden("string", "Project"),
  batchname: hidden("string", "Batch name"),
  workflowname: hidden("string", "Workflow name"),
  exportprofile: hidden("string", "Export profile"),
  exporttype: hidden("string", "Export type"),
  dispatch: hidden("string", "Dispatch"),
  verozuviconnection: hidden("string", "Verozuvi connection"),
  captureflow: hidden("string", "Capture flow"),
  ftpconnection: hidden("string", "FTP connection"),
  skiplearning: hidden("string", "Skip learning"),
  compresspdf: hidden("boolean", "Compress PDF"),
  pdfgeneration: hidden("string", "PDF generation"),
  autoformatexcludeimages: hidden("string", "Exclude images from auto-format"),
  autolearningmode: hidden("string", "Auto-learning mode"),
  imageprofile: hidden("string", "Image profile"),
  asynccallbackdetails: hidden("async-callback-details", "Callback"),
  triggercallbacktimeout: hidden("string", "Callback timeout"),

  // The case
  case_id: basic("string", "Case id", {
    required: true,
    description: "The key under which the case is deployed.",
  }),
  case_initiatorvariablename: basic("string", "Initiator", {
    description: "The variable that names who started the case.",
  }),
  case_author: basic("string", "Author"),
  case_version: basic("string", "Version"),
  case_namespace: basic("namespace", "Namespace"),
  caseprocessid: hidden("string", "Process id", { id: "process_id" }),
  starteventgroupheader: advanced("groupheader", "Start by event"),

  // Plan items
  formkey: basic("string", "Form key", { id: "formkeydefinition" }),
  formreference: basic("string", "Form reference"),
  formfieldvalidation: basic("boolean", "Validate form fields", { value: true }),
  autocompleteenabled: basic("boolean", "Auto-complete", {
    refToView: ["autocomplete"],
    description: "Completes once nothing inside is active and all that is required is done.",
  }),
  autocompletecondition: basic("string", "Auto-complete condition", {
    description: "An expression. Empty: always.",
  }),
  controlgroupheader: advanced("groupheader", "Control"),
  isblocking: advanced("boolean", "Blocking", {
    value: true,
    refToView: ["nonblocking"],
    inverseBoolean: true,
    description: "The task stays active until its work is done.",
  }),
  isblockingexpression: advanced("string", "Blocking expression"),
  isasync: advanced("boolean", "Asynchronous", {
    description: "The engine saves its state before the element and goes on in the background.",
  }),
  isexclusive: advanced("boolean", "Exclusive", {
    description: "No other background job of the same instance runs at the same time.",
  }),
  requiredenabled: advanced("boolean", "Required", {
    refToView: ["required"],
    description: "The stage around the element can't complete without it.",
  }),
  requiredrulecondition: rule("Required rule"),
  repetitionenabled: advanced("boolean", "Repetition", {
    refToView: ["repetition"],
    description: "The element can run more than once.",
  }),
  repetitionrulecondition: rule("Repetition rule"),
  repetitioncountervariablename: advanced("string", "Counter variable", {
    description: "The variable that counts the repetitions.",
  }),
  manualactivationenabled: advanced("boolean", "Manual activation", {
    refToView: ["manualactivation"],
    description: "The element waits until a person starts it. This makes a task discretionary.",
  }),
  manualactivationrulecondition: rule("Manual activation rule"),
  completionneutralenabled: advanced("boolean", "Completion neutral", {
    description: "While the element only waits, it doesn't keep its stage from completing.",
  }),
  completionneutralrulecondition: rule("Completion neutral rule"),
  planitemlifecyclelisteners: advanced("plan-item-lifecycle-listeners", "Lifecycle listeners", {
    description: "What runs when the element changes its state.",
  }),

  // Tasks of a case, where their property has another type or view than in a process
  casemultiinstance: advanced("case-multiinstance", "Multi-instance type", {
    id: "multiinstance_type",
    refToView: ["multiinstance"],
  }),
  casecompensation: advanced("boolean", "For compensation", { id: "isforcompensation" }),
  casecategory: basic("case-category-option", "Category", { id: "category", refToView: ["category-option"] }),
  casehttpmethod: basic("case-http-request-method", "Method", { id: "httptaskrequestmethod", value: "GET" }),
  casehttpbase64: advanced("boolean", "Response as base64", { id: "httptasksaveresponseasbase64encoded" }),
  casehttpjson: advanced("boolean", "Response as JSON", { id: "httptasksaveresponseasjson" }),
  casehttptransient: advanced("boolean", "Transient response", {
    id: "httptasksaveresponseparameterstransient",
  }),

  // Event listeners and sentries
  timerexpression: basic("string", "Timer expression", {
    description: "A duration, date or cycle, such as PT5M, 2030-01-31T08:00:00Z or R3/PT10H.",
  }),
  starttrigger: basic("planitem-dropdown", "Start trigger", {
    description: "The timer starts on an event of this element. None: with its stage.",
  }),
  starttriggerevent: basic("transition-event", "Start trigger event", { id: "standardevent" }),
  sentrycondition: basic("string", "Condition", {
    id: "condition",
    description: "An expression that must be true as well. Empty: the events alone decide.",
  }),
  triggermode: basic("trigger-mode", "Trigger mode", {
    value: "default",
    description:
      "By default an event is remembered until the condition is true. On event: both must hold at once.",
  }),
  standardevent: basic("transition-event", "Standard event", {
    value: "complete",
    description: "What must happen to the element at the start of the line.",
  }),
} satisfies Record<string, PropertyDefinition>;

/**
 * The exact keys of the table as a union. This works because the table is checked with
 * `satisfies`: a plain `Record<string, PropertyDefinition>` annotation would widen the keys to
 * string, and a misspelt name in a stencil's list would go unnoticed until `packageJson` found no
 * entry for it. These are table keys and not model ids, so `taskduedate` is a valid name while its
 * id `duedatedefinition` isn't. The name also makes the package name: a stencil that lists
 * `taskduedate` refers to `taskduedatepackage`, and the set emits that package once however many
 * of its stencils list it.
 */
export type PropertyName = keyof typeof properties;
