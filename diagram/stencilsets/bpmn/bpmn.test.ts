import { DOMParser, type Element } from "@xmldom/xmldom";
import { describe, expect, it } from "vitest";
import { reachesAllowed } from "../connection-reach.ts";
import type { PropertyJson, StencilJson } from "../format.ts";
import { icons } from "../icons.ts";
import { diagramNamespace } from "../namespaces.ts";
import { bpmnTexts, bpmnStencilSet as set } from "./bpmn.ts";
import { defaultWorkflow, newWorkflow } from "./default-models.ts";
import { bpmnGroupIcons } from "./groups.ts";

const stencils = new Map(set.stencils.map((stencil) => [stencil.id, stencil]));
const packages = new Map(set.propertyPackages?.map(({ name, properties }) => [name, properties]));
const rules = set.rules ?? {};

function stencil(id: string): StencilJson {
  const found = stencils.get(id);
  if (!found) throw new Error(`No stencil ${id}`);
  return found;
}

const rolesOf = (id: string) => [id, ...(stencil(id).roles ?? [])];

const propertiesOf = ({ propertyPackages = [], hiddenPropertyPackages = [] }: StencilJson): PropertyJson[] =>
  [...propertyPackages, ...hiddenPropertyPackages].flatMap((name) => packages.get(name) ?? []);

describe("references", () => {
  it("are plain data, served as JSON without loss", () => {
    expect(JSON.parse(JSON.stringify(set))).toEqual(set);
  });

  it("lead to packages, icons, groups and texts that exist", () => {
    for (const { id, title, icon = "", groups = [], ...rest } of set.stencils) {
      const names = [...(rest.propertyPackages ?? []), ...(rest.hiddenPropertyPackages ?? [])];
      expect(
        names.filter((name) => !packages.has(name)),
        id,
      ).toEqual([]);
      expect(new Set(names).size, id).toBe(names.length);
      expect(icons, id).toHaveProperty(icon);
      expect(
        groups.filter((group) => !bpmnGroupIcons[group]),
        id,
      ).toEqual([]);
      expect(title).toMatch(/^BPMN\.STENCILS\..+\.TITLE$/);
      expect(bpmnTexts, id).toHaveProperty([title]);
    }
  });

  it("lead from rules to roles that stencils play", () => {
    const played = new Set(set.stencils.flatMap(({ id }) => rolesOf(id)));
    const named = [
      ...(rules.connectionRules ?? []).flatMap(({ role, connects, within = role, across = role }) => [
        role,
        within,
        across,
        ...connects.flatMap(({ from, to = [] }) => [from, ...to]),
      ]),
      ...(rules.containmentRules ?? []).flatMap(({ role, contains }) => [role, ...contains]),
      ...(rules.morphingRules ?? []).flatMap(({ role, baseMorphs }) => [role, ...baseMorphs]),
      ...(rules.cardinalityRules ?? []).flatMap(({ role, outgoingEdges = [] }) => [
        role,
        ...outgoingEdges.map((edge) => edge.role),
      ]),
      ...(rules.layoutRules ?? []).map(({ role }) => role),
    ];
    expect(named.filter((role) => !played.has(role))).toEqual([]);
  });

  it("keep to names that other code tells kinds of elements by", () => {
    const withIds = (pattern: RegExp) => set.stencils.filter(({ id }) => pattern.test(id));
    const groupsOf = (pattern: RegExp) => new Set(withIds(pattern).flatMap(({ groups = [] }) => groups));
    expect(groupsOf(/Gateway/)).toEqual(new Set(["Gateways"]));
    expect(groupsOf(/Task/)).toEqual(new Set(["Activities"]));
    expect(groupsOf(/Boundary/)).toEqual(new Set(["Boundary Events"]));
    expect(withIds(/Pool$|Lane$/).map(({ id }) => id)).toEqual(["Pool", "Lane"]);
    const reserved = /^(type|bounds|parent|target|dockers?|outgoing|incoming)$|[^a-z0-9_]/;
    for (const element of set.stencils) {
      const ids = propertiesOf(element).map(({ id }) => id);
      expect(
        ids.filter((id) => reserved.test(id)),
        element.id,
      ).toEqual([]);
      expect(new Set(ids).size, element.id).toBe(ids.length);
    }
  });

  it("lead from the default models to stencils and properties", () => {
    const created = newWorkflow("claims", "Claims", "urn:claims");
    const shapes = [
      { stencil: { id: "BPMNDiagram" }, properties: defaultWorkflow.properties },
      ...defaultWorkflow.childShapes.map((shape) => ({ ...shape, properties: {} })),
      created,
      ...created.childShapes,
    ];
    for (const shape of shapes) {
      const known = propertiesOf(stencil(shape.stencil.id)).map(({ id }) => id);
      expect(known).toEqual(expect.arrayContaining(Object.keys(shape.properties)));
    }
  });
});

describe("views", () => {
  const parse = (view: string) =>
    new DOMParser({
      onError: (_, message) => {
        throw new Error(message);
      },
    }).parseFromString(view, "text/xml").documentElement as Element;

  const all = (root: Element, name = "*") => [...root.getElementsByTagName(name)];
  const first = (root: Element, name: string) => {
    const [found] = all(root, name);
    if (!found) throw new Error(`No ${name}`);
    return found;
  };

  /** Marks that the editor shows by fixed names, whatever the reference says. */
  const marksOf: Record<string, string[]> = {
    "workflow-multiinstance": ["parallel", "sequential"],
    "workflow-category-option": ["fileTask", "folderTask"],
  };

  it.each(set.stencils.filter(({ mayBeRoot }) => !mayBeRoot))("$id shows its properties", (element) => {
    const root = parse(element.view);
    const ids = all(root)
      .map((child) => child.getAttribute("id"))
      .filter((id) => id !== null);
    expect(new Set(ids).size).toBe(ids.length);

    const shown = propertiesOf(element).flatMap(({ type = "", refToView = [], items = [] }) => [
      ...(marksOf[type] ?? refToView),
      ...items.flatMap((item) => item.refToView ?? []),
    ]);
    expect(shown.filter((id) => !ids.includes(id))).toEqual([]);

    for (const text of all(root, "text")) {
      expect(shown).toContain(text.getAttribute("id"));
      const fit = text.getAttributeNS(diagramNamespace, "fittoelem");
      if (fit) expect(ids).toContain(fit);
    }
  });

  it.each(set.stencils.filter(({ type, mayBeRoot }) => type === "node" && !mayBeRoot))(
    "$id has an outline, and magnets outside its drawing",
    ({ id, view }) => {
      const root = parse(view);
      const drawing = first(root, "g");
      if (id !== "Group") expect(all(drawing).map((child) => child.getAttribute("id"))).toContain("bg_frame");
      expect(all(root, "dg:magnet").length).toBeGreaterThan(0);
      expect(all(drawing, "dg:magnet")).toEqual([]);
      expect(all(root, "dg:docker").length).toBe(id.startsWith("Boundary") ? 1 : 0);
    },
  );

  it.each(set.stencils.filter(({ type }) => type === "edge"))("$id has a line and whole ends", ({ view }) => {
    const root = parse(view);
    const line = first(first(root, "g"), "path");
    const markers = new Map(
      all(first(root, "defs"), "marker").map((marker) => [marker.getAttribute("id"), marker]),
    );
    for (const end of ["marker-start", "marker-end"]) {
      const reference = line.getAttribute(end);
      if (reference) expect([...markers.keys()].map((id) => `url(#${id})`)).toContain(reference);
    }
    // The debugger colours the first path of the arrow head.
    const [head] = all(markers.get("end") as Element);
    expect(head?.tagName).toBe("path");
  });
});

describe("connections", () => {
  const rule = (edge: string) =>
    (rules.connectionRules ?? []).find(({ role }) => rolesOf(edge).includes(role));
  const connects = (edge: string, source: string, target: string) =>
    (rule(edge)?.connects ?? []).some(
      ({ from, to = [] }) =>
        rolesOf(source).includes(from) && [to].flat().some((role) => rolesOf(target).includes(role)),
    );

  it.each([
    ["SequenceFlow", "StartNoneEvent", "UserTask", true],
    ["SequenceFlow", "UserTask", "ExclusiveGateway", true],
    ["SequenceFlow", "ExclusiveGateway", "EndTerminateEvent", true],
    ["SequenceFlow", "BoundaryTimerEvent", "SubProcess", true],
    ["SequenceFlow", "EventBasedGateway", "CatchTimerEvent", true],
    ["SequenceFlow", "EventBasedGateway", "ReceiveTask", true],
    ["SequenceFlow", "EventBasedGateway", "UserTask", false],
    ["SequenceFlow", "UserTask", "StartNoneEvent", false],
    ["SequenceFlow", "EndNoneEvent", "UserTask", false],
    ["SequenceFlow", "UserTask", "BoundaryTimerEvent", false],
    ["SequenceFlow", "UserTask", "EventSubProcess", false],
    ["SequenceFlow", "EventSubProcess", "UserTask", false],
    ["SequenceFlow", "BoundaryCompensationEvent", "UserTask", false],
    ["SequenceFlow", "Pool", "Pool", false],
    ["SequenceFlow", "UserTask", "DataObject", false],
    ["MessageFlow", "EndMessageEvent", "StartMessageEvent", true],
    ["MessageFlow", "UserTask", "Pool", true],
    ["MessageFlow", "Pool", "BoundaryMessageEvent", true],
    ["MessageFlow", "ExclusiveGateway", "UserTask", false],
    ["MessageFlow", "UserTask", "StartTimerEvent", false],
    ["MessageFlow", "CatchMessageEvent", "UserTask", false],
    ["MessageFlow", "Lane", "Pool", false],
    ["Association", "TextAnnotation", "SequenceFlow", true],
    ["Association", "UserTask", "TextAnnotation", true],
    ["Association", "BoundaryCompensationEvent", "ServiceTask", true],
    ["Association", "UserTask", "UserTask", false],
    ["Association", "TextAnnotation", "Lane", false],
    ["DataAssociation", "DataObject", "UserTask", true],
    ["DataAssociation", "StartMessageEvent", "DataStore", true],
    ["DataAssociation", "DataObject", "DataStore", false],
    ["DataAssociation", "ExclusiveGateway", "DataObject", false],
  ])("%s from %s to %s: %s", (edge, source, target, allowed) => {
    expect(connects(edge, source, target)).toBe(allowed);
  });

  it.each([
    ["UserTask", true],
    ["CallActivity", true],
    ["SubProcess", true],
    ["EventSubProcess", false],
    ["ExclusiveGateway", false],
    ["CatchTimerEvent", false],
    ["Pool", false],
  ])("a boundary event on %s: %s", (host, allowed) => {
    for (const event of ["BoundaryTimerEvent", "BoundaryCompensationEvent"]) {
      expect(connects(event, host, event)).toBe(allowed);
    }
  });

  it("keep sequence flows inside a process and messages between processes", () => {
    const place = (...names: string[]) => names;
    const inA = place("UserTask 1", "Lane 1", "Pool A");
    const alsoInA = place("UserTask 2", "Lane 2", "Pool A");
    const nested = place("UserTask 3", "SubProcess 1", "Lane 1", "Pool A");
    const subProcess = nested.slice(1);
    const inB = place("UserTask 4", "Lane 3", "Pool B");
    const free = place("UserTask 5");
    const allowed = (edge: string, source: string[], target: string[]) =>
      reachesAllowed(rule(edge) ?? {}, source, target, (name, role) =>
        rolesOf(name.split(" ")[0] ?? "").includes(role),
      );

    expect(allowed("SequenceFlow", inA, alsoInA)).toBe(true);
    expect(allowed("SequenceFlow", inA, subProcess)).toBe(true);
    expect(allowed("SequenceFlow", inA, nested)).toBe(false);
    expect(allowed("SequenceFlow", inA, inB)).toBe(false);

    expect(allowed("MessageFlow", inA, inB)).toBe(true);
    expect(allowed("MessageFlow", inA, place("Pool B"))).toBe(true);
    expect(allowed("MessageFlow", free, inB)).toBe(true);
    expect(allowed("MessageFlow", inA, alsoInA)).toBe(false);
    expect(allowed("MessageFlow", nested, place("Pool A"))).toBe(false);
    expect(allowed("MessageFlow", free, place("UserTask 6"))).toBe(false);
  });
});

describe("containers", () => {
  const holds = (container: string, content: string) =>
    (rules.containmentRules ?? []).some(
      ({ role, contains }) =>
        rolesOf(container).includes(role) && contains.some((name) => rolesOf(content).includes(name)),
    );

  it.each([
    ["BPMNDiagram", "Pool UserTask StartTimerEvent EventSubProcess DataStore Group", "Lane StartErrorEvent"],
    ["Pool", "Lane", "UserTask StartNoneEvent Pool TextAnnotation"],
    [
      "Lane",
      "Lane UserTask StartMessageEvent EndNoneEvent SubProcess TextAnnotation",
      "Pool StartErrorEvent",
    ],
    ["SubProcess", "StartNoneEvent UserTask SubProcess EndErrorEvent", "StartTimerEvent Pool Lane"],
    ["EventSubProcess", "StartErrorEvent StartTimerEvent UserTask EndNoneEvent", "StartNoneEvent Lane"],
    ["AdhocSubProcess", "UserTask ExclusiveGateway DataObject", "StartNoneEvent EndNoneEvent"],
    ["UserTask", "", "UserTask TextAnnotation BoundaryTimerEvent"],
  ])("%s holds %s, but not %s", (container, inside, outside) => {
    const ids = (list: string) => list.split(" ").filter(Boolean);
    expect(ids(inside).filter((id) => !holds(container, id))).toEqual([]);
    expect(ids(outside).filter((id) => holds(container, id))).toEqual([]);
  });

  it("leave no palette entry without a place", () => {
    const homeless = set.stencils.filter(
      ({ id, type, mayBeRoot }) =>
        type === "node" && !mayBeRoot && !set.stencils.some((container) => holds(container.id, id)),
    );
    expect(homeless.every(({ id }) => id.startsWith("Boundary"))).toBe(true);
  });
});
