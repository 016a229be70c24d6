/*
 * Makes the stencils of everything that can be planned in a case: tasks, stages, milestones and
 * event listeners. Lists of property names are combined from shared bundles and the local ones
 * below, and `task` turns a kind of task plus its extra names into a finished stencil. What an
 * element offers should match what its view can draw, such as the marks for repetition and manual
 * activation. The exported stencils serve twice, as entries of the set and as members of its
 * roles.
 */
import {
  contentItem,
  execution,
  general,
  head,
  httpRequest,
  serviceCall,
  signatureRequest,
} from "../bundles.ts";
import type { PropertyName } from "../properties.ts";
import type { Stencil } from "../stencil-set.ts";
import { commonTasks, type TaskKind } from "../tasks.ts";
import { taskView } from "../views/activity.ts";
import { paint } from "../views/paint.ts";
import { groups } from "./groups.ts";
import { iconSymbol, listenerView, milestoneView, stageView, taskMarkers, timerSymbol } from "./views.ts";

/**
 * The part of the controls that milestones have, too. Stages and tasks receive it through
 * `controls`.
 */
const requiredAndRepeated: PropertyName[] = [
  "requiredenabled",
  "requiredrulecondition",
  "repetitionenabled",
  "repetitionrulecondition",
  "repetitioncountervariablename",
];

/** What steers the life cycle of a stage or task. */
const controls: PropertyName[] = [
  "isasync",
  "isexclusive",
  ...requiredAndRepeated,
  "manualactivationenabled",
  "manualactivationrulecondition",
  "completionneutralenabled",
  "completionneutralrulecondition",
  "planitemlifecyclelisteners",
];

/**
 * Blocking is left to tasks; stages take `controls` alone. This makes 14 names, two here and 12
 * from `controls`.
 */
const taskControls: PropertyName[] = ["isblocking", "isblockingexpression", ...controls];

/**
 * Not interchangeable with the bundle of the same name: it has "casemultiinstance" in place of
 * "multiinstance_type", and leaves out the collection class and the variable aggregations.
 */
const multiInstance: PropertyName[] = [
  "multiintsancegroupheader",
  "casemultiinstance",
  "multiinstance_cardinality",
  "multiinstance_collection",
  "multiinstance_variable",
  "multiinstance_condition",
];

/** What content and signature tasks show with every operation. Its "execution" has its own names for two controls. */
const operationCommon: PropertyName[] = [
  ...serviceCall,
  ...execution,
  "casecompensation",
  "skipexpression",
  ...multiInstance,
];

/**
 * Merges a kind of task with further properties. `own` and `variants` are taken out of the kind
 * first, so that the spread below doesn't carry them into the stencil. The properties end up as
 * head, `own`, `more`, the controls under their header, then the documentation.
 */
function task({ own = [], variants = {}, ...kind }: TaskKind, ...more: PropertyName[]): Stencil {
  // A plain task is drawn without a symbol, though it keeps its icon for the palette. Every other
  // kind repeats its palette icon in the figure, in the same colour.
  const icon = kind.id === commonTasks.plain.id ? {} : { icon: kind.icon, color: kind.iconColor };
  // The `execution` bundle brings its own pair of names for asynchronous and exclusive, so the
  // pair from the controls has to go or both would be shown. The content task thus keeps 12 of the
  // 14 controls. One name is enough to test for, as the bundle holds both; names in `own` are not
  // looked at.
  const doubled = more.includes("asynchronousdefinition") ? ["isasync", "isexclusive"] : [];
  // The kind is spread first, so the type, groups, view and properties set here win over fields of
  // the same name in it.
  return {
    ...kind,
    type: "node",
    groups: [groups.activities],
    view: taskView({ ...icon, variants, markers: taskMarkers }),
    properties: general(
      ...own,
      ...more,
      "controlgroupheader",
      ...taskControls.filter((name) => !doubled.includes(name)),
    ),
  };
}

/**
 * Each stencil here is a plan item, can host both kinds of criterion and can be morphed into the
 * others, since the roles are taken from this array. Two entries adjust the result of `task`: the
 * human task adds hidden properties, and the signature task replaces the whole property list,
 * which drops the control group and the documentation.
 */
export const tasks: Stencil[] = [
  task(commonTasks.plain),
  {
    ...task(
      { ...commonTasks.user, title: "Human task", variants: { nonblocking: "type_manual" } },
      "assignment",
      "formkey",
      "formreference",
      "formproperties",
      "taskduedate",
      "tasknature",
      "tasklisteners",
      "tasktype",
      "outcomevariable",
      "possibleoutcomes",
    ),
    // The assignment decides how often the task runs.
    hiddenProperties: [...multiInstance, "multiinstance_collection_class"],
  },
  task(
    commonTasks.http,
    "casehttpmethod",
    ...httpRequest,
    "casehttpbase64",
    "casehttpjson",
    "casehttptransient",
    ...serviceCall,
  ),
  task(commonTasks.content, "casecategory", ...contentItem, ...operationCommon),
  {
    ...task(commonTasks.signature),
    // Its operation editor hides every property that it doesn't know, so there are no others.
    properties: [
      ...head,
      "signatureoperation",
      "signaturesigners",
      "filefromurl",
      "documenturl",
      "documentid",
      "signatureid",
      "forcedelete",
      ...signatureRequest,
      ...operationCommon,
    ],
  },
  task(commonTasks.service),
  task(commonTasks.script),
  task(commonTasks.mail),
  task({
    id: "ProcessTask",
    title: "Process task",
    description: "Starts a process and waits for its end.",
    icon: "processtask",
    iconColor: paint.service,
    own: ["processreference", "inparameters", "outparameters"],
  }),
  task(commonTasks.case),
  task(commonTasks.decision),
  task(commonTasks.sendEvent),
];

/**
 * Has the same controls as a task except for blocking, and completion settings of its own ahead of
 * them. `stageView` has a mark for automatic completion to go with these.
 */
export const stage: Stencil = {
  type: "node",
  id: "Stage",
  title: "Stage",
  description: "A phase of the case, with the work that belongs to it.",
  groups: [groups.containers],
  icon: "stage",
  iconColor: paint.label,
  view: stageView(),
  properties: general("autocompleteenabled", "autocompletecondition", "controlgroupheader", ...controls),
};

/**
 * Nothing runs in a milestone, so the names for asynchronous execution, manual activation and
 * neutral completion are absent. It is an entry host but not an exit host.
 */
export const milestone: Stencil = {
  type: "node",
  id: "Milestone",
  title: "Milestone",
  description: "Marks a state that the case has reached.",
  groups: [groups.activities],
  icon: "milestone",
  iconColor: paint.startLine,
  view: milestoneView(),
  properties: general("controlgroupheader", ...requiredAndRepeated, "planitemlifecyclelisteners"),
};

/**
 * Spread into each listener below. The icon has the same paint as the rings and symbols of the
 * figure.
 */
const listener = {
  type: "node",
  groups: [groups.listeners],
  iconColor: paint.eventLine,
} satisfies Partial<Stencil>;

/**
 * Listeners are plan items, so an association can start at them, but they are in neither host role
 * and carry no criteria. The last one passes no symbol and shows empty rings. With no names of its
 * own, the user listener still gets five properties from `general`.
 */
export const eventListeners: Stencil[] = [
  {
    ...listener,
    id: "TimerEventListener",
    title: "Timer event listener",
    description: "Occurs when a time has come.",
    icon: "timer",
    view: listenerView(timerSymbol),
    properties: general("timerexpression", "starttrigger", "starttriggerevent"),
  },
  {
    ...listener,
    id: "UserEventListener",
    title: "User event listener",
    description: "Occurs when a person says so.",
    icon: "userlistener",
    view: listenerView(iconSymbol("type_user")),
    properties: general(),
  },
  {
    ...listener,
    id: "EventListener",
    title: "Event listener",
    description: "Occurs when an event arrives.",
    icon: "eventlistener",
    view: listenerView(),
    properties: general("eventkey", "eventname", "eventoutparameters", "eventcorrelationparameters"),
  },
];
