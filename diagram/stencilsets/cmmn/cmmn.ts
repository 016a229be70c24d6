/*
 * Describes the language of the case modeler as plain data and hands it to `buildStencilSet`.
 * Stencils for plan items and the drawings come from the neighbouring modules; the canvas, plan
 * model, criteria and association are put together here. The roles are computed from the same
 * arrays that supply the stencils, so a task or listener added to its array is covered by the
 * rules at once. The rules then refer to these roles or directly to a stencil's id.
 */
import { general } from "../bundles.ts";
import type { RulesJson } from "../format.ts";
import { cmmnNamespace } from "../namespaces.ts";
import { buildStencilSet, ids, type Stencil } from "../stencil-set.ts";
import { textAnnotation } from "../text-annotation.ts";
import { paint } from "../views/paint.ts";
import { nodeView } from "../views/svg.ts";
import { groups } from "./groups.ts";
import { eventListeners, milestone, stage, tasks } from "./plan-items.ts";
import { connectorView, criterionView, planModelView } from "./views.ts";

/** The canvas. It is never drawn as a figure, so its view is empty. */
const diagram: Stencil = {
  type: "node",
  id: "CMMNDiagram",
  title: "Case",
  description: "The whole case.",
  icon: "case",
  iconColor: paint.label,
  mayBeRoot: true,
  view: nodeView({ magnets: [] }),
  properties: [
    "case_id",
    "name",
    "documentation",
    "case_initiatorvariablename",
    "case_author",
    "case_version",
    "case_namespace",
    "dataproperties",
    "eventlisteners",
    "starteventgroupheader",
    "eventkey",
    "eventname",
    "eventoutparameters",
    "eventcorrelationparameters",
    "channelkey",
    "channelname",
    "channeltype",
    "channeldestination",
    "keydetectionfixedvalue",
    "keydetectionjsonfield",
    "keydetectionjsonpointer",
    "caseprocessid",
  ],
};

/**
 * The property list is written out instead of using `general`, which would add the group headers
 * and move the documentation to the end. As an exit host but not a plan item, the plan model can
 * carry exit criteria, yet can't lie in a stage or in another plan model.
 */
const planModel: Stencil = {
  type: "node",
  id: "CasePlanModel",
  title: "Case plan model",
  description: "Holds all the work of the case.",
  groups: [groups.containers],
  icon: "expanded",
  iconColor: paint.label,
  view: planModelView(),
  properties: [
    "overrideid",
    "name",
    "documentation",
    "formkey",
    "formreference",
    "formfieldvalidation",
    "autocompleteenabled",
    "autocompletecondition",
  ],
};

/**
 * What both criteria share. `satisfies` checks the fields against Stencil without demanding the
 * missing id, title and view, which are added where this is spread. The properties come to seven
 * names: four from the head, these two, and the documentation.
 */
const criterion = {
  type: "node",
  groups: [groups.sentries],
  iconColor: paint.flow,
  properties: general("sentrycondition", "triggermode"),
} satisfies Partial<Stencil>;

/**
 * The fill tells the two apart: `criterionView` draws the outline in `paint.flow`, so an exit
 * criterion filled with the same paint looks solid, while an entry criterion shows its border. The
 * ids of this array form the Criterion role, so an association can end at either.
 */
const criteria: Stencil[] = [
  {
    ...criterion,
    id: "EntryCriterion",
    title: "Entry criterion",
    description: "Sits on the border of a task, stage or milestone and says when it may start.",
    icon: "entry",
    view: criterionView(paint.task),
  },
  {
    ...criterion,
    id: "ExitCriterion",
    title: "Exit criterion",
    description: "Sits on the border of a task, stage or plan model and says when it is stopped.",
    icon: "exit",
    view: criterionView(paint.flow),
  },
];

/**
 * The one edge of the set. It runs from the element whose event is awaited to the criterion that
 * waits, and `standardevent` belongs to the edge, so a criterion with several associations can
 * have a different event for each.
 */
const association: Stencil = {
  type: "edge",
  id: "Association",
  title: "Association",
  description: "Makes a criterion wait for an event of an element, or ties a note to what it is about.",
  groups: [groups.connections],
  icon: "association_undirected",
  iconColor: paint.flow,
  view: connectorView,
  properties: ["overrideid", "standardevent"],
};

/** What the rules call the stencils. A name never equals a stencil's id. */
const roles = {
  PlanItem: ids([...tasks, stage, milestone, ...eventListeners]),
  EntryHost: ids([...tasks, stage, milestone]),
  ExitHost: ids([...tasks, stage, planModel]),
  Criterion: ids(criteria),
  TaskMorph: ids(tasks),
};

/**
 * A join is allowed when some entry matches both ends: UserTask to EntryCriterion passes as
 * PlanItem to Criterion, while UserTask to Milestone matches nothing. No `contains` list names a
 * criterion, so one can't be dropped inside a container. Stage is itself a PlanItem, which is what
 * lets stages nest. Morphing lets an entry criterion become an exit criterion in place, although
 * their hosts differ: a milestone accepts the first and not the second.
 */
const rules: RulesJson = {
  connectionRules: [
    {
      role: "Association",
      connects: [
        { from: "PlanItem", to: ["Criterion"] },
        { from: "ExitCriterion", to: ["Criterion"] },
        { from: "TextAnnotation", to: ["PlanItem", "CasePlanModel"] },
      ],
    },
    // Criteria sit on borders, and get the parent of their host.
    { role: "EntryCriterion", connects: [{ from: "EntryHost", to: ["EntryCriterion"] }] },
    { role: "ExitCriterion", connects: [{ from: "ExitHost", to: ["ExitCriterion"] }] },
  ],
  cardinalityRules: [{ role: "CasePlanModel", maximumOccurrence: 1 }],
  containmentRules: [
    { role: "CMMNDiagram", contains: ["CasePlanModel", "TextAnnotation"] },
    { role: "CasePlanModel", contains: ["PlanItem", "TextAnnotation"] },
    { role: "Stage", contains: ["PlanItem", "TextAnnotation"] },
  ],
  morphingRules: [
    { role: "TaskMorph", baseMorphs: ["UserTask"], preserveBounds: true },
    { role: "Criterion", baseMorphs: ["EntryCriterion"], preserveBounds: true },
  ],
};

/** The stencil set of the case modeler. */
export const cmmnStencilSet = buildStencilSet({
  namespace: cmmnNamespace,
  title: "CMMN 1.1",
  language: "CMMN",
  stencils: [
    diagram,
    planModel,
    stage,
    ...tasks,
    milestone,
    ...eventListeners,
    ...criteria,
    association,
    { ...textAnnotation, groups: [groups.artifacts] },
  ],
  roles,
  rules,
});
