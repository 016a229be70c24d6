/*
 * Tests the import of files that other tools might have written: their spelling, encodings,
 * drawings, and what the platform has no counterpart for. Small files are put together from XML
 * fragments and drawn shapes, and most results are looked up by the id of a shape. Where something
 * can't be kept, the tests want a warning that names it, and they often compare the whole list, so
 * a superfluous warning fails as well.
 */
import { expect, test } from "vitest";
import { fromXml } from "./from-xml.ts";
import type { Box } from "./model/geometry.ts";
import { readModel, type Shape } from "./model/model.ts";
import { bpmnFile, drawnLine, drawnShape, flow } from "./testing/bpmn-file.ts";

/**
 * Gives a lookup by id. The cast hides a missing shape from the type checker; a test that asks for
 * one gets undefined and fails at its next access or comparison.
 */
function read(file: string | Uint8Array) {
  const { model, issues } = fromXml(typeof file === "string" ? Buffer.from(file) : file);
  expect(issues).toBeUndefined();
  const shapes = new Map(readModel(model).shapes.map((shape) => [shape.id, shape]));
  return (id: string): Shape => shapes.get(id) as Shape;
}

const process = (content: string) => `<m:process id="p" isExecutable="true">${content}</m:process>`;

test("properties are found in BPMN and in the attributes of vendors", () => {
  // The error is referred to with a prefix, m:e1, and the event must get its code, LATE, not its
  // id. The gateway names its default flow, but the model marks the flow itself.
  const file = bpmnFile(
    `<!-- drawn elsewhere --><m:error id="e1" errorCode="LATE"/>${process(`
      <m:userTask id="u" name="Check" acme:assignee="kim" acme:candidateGroups="sales, stock"/>
      <m:scriptTask id="s" scriptFormat="javascript"><m:script><![CDATA[a < b && c]]></m:script></m:scriptTask>
      <m:exclusiveGateway id="g" default="no"/>
      <m:boundaryEvent id="b" attachedToRef="u" cancelActivity="false"><m:errorEventDefinition errorRef="m:e1"/></m:boundaryEvent>
      ${flow("yes", "g", "s", "<m:conditionExpression>ok</m:conditionExpression>")}${flow("no", "g", "u")}`)}`,
  );
  // The same file in UTF-8 and in UTF-16 with a byte order mark must give the same shapes.
  for (const bytes of [Buffer.from(file), Buffer.from(`\ufeff${file}`, "utf16le")]) {
    const shape = read(bytes);
    // The vendor's attribute holds a list in one text, which is split at the comma and freed of
    // the space after it.
    expect(shape("u").properties).toMatchObject({
      name: "Check",
      assignment: {
        assignment: { assignee: "kim", candidateGroups: [{ value: "sales" }, { value: "stock" }] },
      },
    });
    expect(shape("s").properties.script).toBe("a < b && c");
    expect(shape("no").properties.defaultflow).toBe(true);
    expect(shape("yes").properties).toMatchObject({
      conditionexpression: { expression: { type: "static", staticValue: "ok" } },
      conditiontype: "Expression",
    });
    // In the model this is the text "false", not a boolean.
    expect(shape("b")).toMatchObject({
      kind: "BoundaryErrorEvent",
      host: { id: "u" },
      properties: { errorref: "LATE", cancelactivity: "false" },
    });
  }
});

test("shapes, bends and names stand where the file has them, in the lanes that they lie in", () => {
  // Lane inner names t as its step, while low names none. Lane inner reaches down to y = 150 and
  // low goes on from there to 300.
  const shape = read(
    bpmnFile(
      `<m:collaboration id="c"><m:participant id="pool" processRef="p"/><m:participant id="other"/>
         <m:messageFlow id="m" sourceRef="t" targetRef="other"/></m:collaboration>
       ${process(`<m:laneSet><m:lane id="outer"><m:childLaneSet><m:lane id="inner"><m:flowNodeRef>t</m:flowNodeRef></m:lane>
           <m:lane id="low"/></m:childLaneSet></m:lane></m:laneSet>
         <m:task id="t"/><m:endEvent id="e" name="Done"/><m:textAnnotation id="note"><m:text>By hand</m:text></m:textAnnotation>
         ${flow("f", "t", "e")}<m:association id="a" sourceRef="f" targetRef="note"/>`)}`,
      drawnShape("pool", [0, 0, 600, 300]) +
        drawnShape("outer", [30, 0, 570, 300]) +
        drawnShape("inner", [60, 0, 540, 150]) +
        drawnShape("low", [60, 150, 540, 150]) +
        drawnShape("other", [0, 400, 600, 60]) +
        drawnShape("t", [100, 20, 100, 80]) +
        drawnShape("e", [382, 182, 36, 36], { label: [440, 190, 40, 14] }) +
        drawnShape("note", [100, 200, 100, 50]) +
        drawnLine("f", [200, 60], [400, 60], [400, 182]) +
        drawnLine("m", [150, 100], [150, 400]),
      "c",
    ),
  );
  // No lane claims the event or the note. They begin at y = 182 and y = 200, so their position
  // puts them into low.
  expect(["t", "e", "note"].map((id) => shape(id).parent?.id)).toEqual(["inner", "low", "low"]);
  expect(shape("t").box).toEqual({ x: 100, y: 20, width: 100, height: 80 });
  // Events have one size; their middle stays.
  expect(shape("e").box).toEqual({ x: 385, y: 185, width: 30, height: 30 });
  // The label is placed by its middle, counted from the corner of the resized event: 440 + 20 -
  // 385 = 75 and 190 + 7 - 185 = 12.
  expect(shape("e").record.labels).toEqual([
    { ref: "text_name", x: 75, y: 12, valign: "middle", align: "center" },
  ]);
  // The file's line ends at the borders, the model's in the middle of the shapes: (50, 40) is the
  // middle of the task and (15, 15) that of the event. The bend between them keeps its coordinates
  // in the diagram.
  expect(shape("f").record.dockers).toEqual([
    { x: 50, y: 40 },
    { x: 400, y: 60 },
    { x: 15, y: 15 },
  ]);
  // The target is a pool without a process, and the association below starts at a flow, so neither
  // line joins two steps.
  expect(shape("m")).toMatchObject({ source: { id: "t" }, target: { id: "other" } });
  expect(shape("a").source?.id).toBe("f");
});

/**
 * Boxes that only touch don't meet, because the comparisons are strict.
 */
const meet = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

test("what a file doesn't draw gets a place of its own, inside what it belongs to", () => {
  // These steps are hard to lay out: t, g and u form a loop, g also leads into a sub-process with
  // steps of its own, and an event on the border of that sub-process leads back to u.
  const steps = `<m:startEvent id="s"/><m:task id="t"/><m:exclusiveGateway id="g"/><m:task id="u"/><m:endEvent id="e"/>
    <m:subProcess id="sub"><m:task id="i"/><m:task id="j"/>${flow("ij", "i", "j")}</m:subProcess>
    <m:boundaryEvent id="b" attachedToRef="sub"><m:timerEventDefinition/></m:boundaryEvent>
    ${flow("1", "s", "t")}${flow("2", "t", "g")}${flow("3", "g", "sub")}${flow("4", "g", "u")}${flow("5", "u", "t")}
    ${flow("6", "sub", "e")}${flow("7", "b", "u")}`;
  // Only u is assigned to a lane, so the import has to find a place for the other steps itself.
  const lanes = `<m:laneSet><m:lane id="l1"><m:flowNodeRef>u</m:flowNodeRef></m:lane><m:lane id="l2"/></m:laneSet>`;
  // Nothing is drawn, or one task, or the sub-process in closed form, whose 100 by 80 can't hold
  // two tasks side by side. With and without lanes that makes six files.
  const drawings = [
    "",
    drawnShape("t", [200, 100, 100, 80]),
    drawnShape("sub", [400, 100, 100, 80], { more: 'isExpanded="false"' }),
  ];
  for (const content of [steps, lanes + steps]) {
    for (const drawing of drawings) {
      const shape = read(bpmnFile(process(content), drawing));
      const nodes = ["s", "t", "g", "u", "e", "sub", "i", "j", "b"].map(shape);
      for (const [index, { id, box, parent, host }] of nodes.entries()) {
        expect(box, id).toBeDefined();
        for (const other of nodes.slice(index + 1)) {
          // Two shapes must keep apart if they have the same parent and neither sits on the border
          // of the other. A shape inside another one overlaps it by nature and is checked by the
          // loop below.
          const isApart = other.parent === parent && other.host !== nodes[index] && host !== other;
          if (isApart && box && other.box) expect(meet(box, other.box), `${id} and ${other.id}`).toBe(false);
        }
        // Goes up through all holders, so a step must lie within its sub-process and also within
        // the lane around that. An event on a border is exempt, since it reaches across the edge
        // of its host.
        for (let holder = parent; holder; holder = holder.parent) {
          if (!host && box && holder.box) expect(within(box, holder.box), `${id} in ${holder.id}`).toBe(true);
        }
      }
    }
  }
});

/**
 * A shared border still counts as inside.
 */
const within = (a: Box, b: Box) =>
  a.x >= b.x && a.y >= b.y && a.x + a.width <= b.x + b.width && a.y + a.height <= b.y + b.height;

test("a data association is drawn only if the file's diagram shows it", () => {
  const content = `<m:dataObjectReference id="d" name="Claim" dataObjectRef="o"/><m:dataObject id="o"/>
    <m:task id="t"><m:dataInputAssociation id="a"><m:sourceRef>d</m:sourceRef></m:dataInputAssociation></m:task>`;
  // Both ends of the association are drawn here, but the association is not.
  const drawn = drawnShape("t", [200, 100, 100, 80]) + drawnShape("d", [200, 300, 36, 50]);
  const read = (drawing: string) => fromXml(new TextEncoder().encode(bpmnFile(process(content), drawing)));
  const edges = ({ model }: ReturnType<typeof read>) =>
    readModel(model).shapes.filter(({ kind }) => kind === "DataAssociation").length;
  // Without any drawing the association is kept, as the file had no chance to hide it. With a
  // drawing that lacks it, it is left out, and the warning below says so.
  expect([edges(read("")), edges(read(drawn))]).toEqual([1, 0]);
  expect(read(drawn).warnings?.map(({ defaultDescription }) => defaultDescription)).toEqual([
    expect.stringContaining("A data association of “Claim” was left out"),
  ]);
});

test("a closed sub-process opens with the steps from its own diagram, and others make room", () => {
  // The sub-process has a second diagram whose coordinates start anew near zero, so its steps have
  // to be moved into the place of the sub-process in the first one.
  const inside = `<view:BPMNDiagram><view:BPMNPlane bpmnElement="sub">${drawnShape("i", [10, 10, 100, 80])}${drawnShape("j", [200, 10, 100, 80])}</view:BPMNPlane></view:BPMNDiagram>`;
  const shape = read(
    bpmnFile(
      process(
        `<m:subProcess id="sub"><m:task id="i"/><m:task id="j"/></m:subProcess><m:task id="next"/>${flow("f", "sub", "next")}`,
      ),
      drawnShape("sub", [100, 100, 100, 80]) +
        drawnShape("next", [250, 100, 100, 80]) +
        drawnLine("f", [200, 140], [250, 140]),
    ).replace("</m:definitions>", `${inside}</m:definitions>`),
  );
  const [sub, next] = [shape("sub").box, shape("next").box];
  // The steps cover 290 by 80 in their own diagram, from 10 to 300 and from 10 to 90. The opened
  // box adds 30 at the left, right and bottom and 40 at the top: 350 by 150.
  expect(sub).toEqual({ x: 100, y: 100, width: 350, height: 150 });
  // The sub-process has grown by 250 in width, so the next task moves from 250 to 500. It also
  // goes down by 35, half of the 70 gained in height, which keeps the middles of both at y = 175
  // and the flow level.
  expect(next).toEqual({ x: 500, y: 135, width: 100, height: 80 });
  // Shifted by 120 and 130 from its place in the second diagram.
  expect(shape("j").box).toEqual({ x: 320, y: 140, width: 100, height: 80 });
});

// Each row has an element, the kind it becomes and the start of the note. The condition of the
// loop contains a line break, which the note must turn into a single space.
test.each([
  ['<m:complexGateway id="x"/>', "InclusiveGateway", "Was a complex gateway"],
  ['<m:transaction id="x"/>', "SubProcess", "Was a transaction"],
  ['<m:endEvent id="x"><m:cancelEventDefinition/></m:endEvent>', "EndErrorEvent", "Was a cancel event"],
  ['<m:eventBasedGateway id="x" instantiate="true"/>', "EventBasedGateway", "Had instantiate “true”"],
  [
    `<m:task id="x"><m:standardLoopCharacteristics loopMaximum="5"><m:loopCondition>a\n or b</m:loopCondition>
     </m:standardLoopCharacteristics></m:task>`,
    "Task",
    "Had a loop (while “a or b”, at most 5 times)",
  ],
  [
    '<m:userTask id="x"><m:potentialOwner><m:resourceRef>r</m:resourceRef></m:potentialOwner></m:userTask>',
    "UserTask",
    "Had the performer “Clerk”",
  ],
  ['<m:serviceTask id="x" operationRef="pay"/>', "ServiceTask", "Had the operation “pay”"],
])("%s gets a warning and a note, and no other behavior", (element, kind, note) => {
  // The resource is there for the row with the performer, whose reference must be resolved to the
  // name. In the other rows nothing uses it, and it must not cause a warning.
  const file = bpmnFile(`<m:resource id="r" name="Clerk"/>${process(element)}`);
  const shape = read(file)("x");
  // Compares all properties, so nothing but the note may be left of the foreign behavior.
  expect([shape.kind, shape.properties]).toEqual([kind, { documentation: `${note} in the imported file.` }]);
  // Matching against a list also checks its length: exactly one warning.
  expect(fromXml(Buffer.from(file)).warnings).toMatchObject([
    { activityId: "x", warning: true, defaultDescription: expect.stringContaining(note) },
  ]);
});

test("link events keep their path as a sequence flow", () => {
  const link = (kind: string, id: string, name: string) =>
    `<m:intermediate${kind}Event id="${id}"><m:documentation>On</m:documentation><m:linkEventDefinition name="${name}"/></m:intermediate${kind}Event>`;
  // The catching event named A comes first, so taking the first catching event instead of the one
  // with the same name would fail.
  const shape = read(
    bpmnFile(process(link("Throw", "from", "B") + link("Catch", "other", "A") + link("Catch", "to", "B"))),
  );
  // The new flow gets its id from the throwing event.
  expect(shape("from_link")).toMatchObject({
    kind: "SequenceFlow",
    source: { id: "from" },
    target: { id: "to" },
  });
  // The note goes before the documentation that the event already had, with an empty line between
  // them.
  expect(shape("to").properties.documentation).toBe("Was a link event in the imported file.\n\nOn");
});

// XML Schema lets a boolean be 1 or 0 as well as true or false.
test("booleans may be spelled as digits", () => {
  const shape = read(
    bpmnFile(
      process(`<m:subProcess id="handler" triggeredByEvent="1"/>
        <m:receiveTask id="each" instantiate="0"><m:multiInstanceLoopCharacteristics isSequential="1"/></m:receiveTask>`),
    ),
  );
  expect(shape("handler").kind).toBe("EventSubProcess");
  // The 0 of instantiate means false, so it leaves no trace, while an instantiate that is true
  // gets a note, as the table above shows for a gateway.
  expect(shape("each").properties).toEqual({ multiinstance_type: "Sequential" });
});

const assignee = (name: string) =>
  `<m:humanPerformer><m:resourceAssignmentExpression><m:formalExpression>${name}</m:formalExpression></m:resourceAssignmentExpression></m:humanPerformer>`;

// Each row names what the last warning must contain. With two performers the second is reported.
// Of the two vendor attributes only formKey is listed, since the assignee is read. In the last row
// one call leads to the imported process itself, so just the other called process is missing.
test.each([
  ["“bob”", process(`<m:userTask id="x">${assignee("ann")}${assignee("bob")}</m:userTask>`)],
  ["left out: formKey.", process('<m:userTask id="x" acme:assignee="ann" acme:formKey="claim"/>')],
  ["data object “amount”", process('<m:task id="x"/><m:dataObject id="d" name="amount"/>')],
  [
    "“x” has no matching event",
    process('<m:intermediateThrowEvent id="x"><m:linkEventDefinition name="A"/></m:intermediateThrowEvent>'),
  ],
  [
    "process “inner”",
    `${process('<m:callActivity id="x" calledElement="p"/><m:callActivity id="y" calledElement="inner"/>')}
     <m:process id="inner"><m:task id="t"/></m:process>`,
  ],
])("what is left out is named: %s", (text, content) => {
  const { warnings = [] } = fromXml(Buffer.from(bpmnFile(content)));
  expect(warnings.at(-1)?.defaultDescription).toContain(text);
});

test("whatever wasn't read is named once for each kind, but not what says nothing", () => {
  // Several parts of this file carry no information of their own, such as a start quantity of 1, a
  // false isClosed, the direction of a gateway and the incoming reference of a task. None of them
  // may show up below.
  const file = bpmnFile(
    `<m:escalation id="late" name="Late" escalationCode="E7"/>
     <m:collaboration id="c">
       <m:participant id="shop" name="Shop" processRef="p"><m:participantMultiplicity maximum="3"/></m:participant>
       <m:participant id="bank" name="Bank" processRef="second"/>
     </m:collaboration>
     ${process(`<m:performer name="Clerk"/><m:property name="a"/><m:property name="b"/><acme:robot id="r"/>
       <m:task id="t" startQuantity="1" isForCompensation="false"><m:incoming>f</m:incoming></m:task>`)}
     <m:process id="second" name="Bank" isExecutable="true" isClosed="false">
       <m:documentation>Pays</m:documentation><m:exclusiveGateway id="g" gatewayDirection="Diverging"/>
     </m:process>`,
  );
  // The whole list is compared, in order. Both properties share one warning, and each thing is
  // called by its name or, like the robot and the process p, by its id.
  expect(fromXml(Buffer.from(file)).warnings?.map((warning) => warning.defaultDescription)).toEqual([
    "The attribute escalationCode was left out: in “Late”.",
    "The element participantMultiplicity was left out: in “Shop”.",
    "The element performer was left out: “Clerk” in “p”.",
    "The element property was left out: “a” in “p”, “b” in “p”.",
    "The element robot was left out: “r” in “p”.",
    "The attribute isExecutable was left out: in “Bank”.",
    "The element documentation was left out: in “Bank”.",
  ]);
});

test("an expanded call stays a call, and the called process and foreign extensions are named as left out", () => {
  // The drawing opens the call and puts a task of the called process into it, which could be
  // mistaken for a sub-process with contents.
  const file = bpmnFile(
    `${process(`<m:callActivity id="call" calledElement="inner"><m:extensionElements><acme:listener/></m:extensionElements></m:callActivity>`)}
     <m:process id="inner" name="Check credit"><m:task id="t"/></m:process>`,
    drawnShape("call", [0, 0, 300, 200], { more: 'isExpanded="true"' }) + drawnShape("t", [50, 50, 100, 80]),
  );
  expect(read(file)("call")).toMatchObject({ kind: "CallActivity", properties: { calledelement: "inner" } });
  expect(fromXml(Buffer.from(file)).warnings?.map((warning) => warning.defaultDescription)).toEqual([
    expect.stringContaining("“Check credit” was left out"),
    "Extensions of other tools were left out: listener.",
  ]);
});

test("a file in Windows-1252 keeps all its signs", () => {
  // In Windows-1252 the bytes 80 and 96 are the euro sign and a dash; in Latin-1 they are control
  // characters. Writing the text as latin1 turns each character into that one byte, so the test
  // fails if the two encodings are confused.
  const file = bpmnFile(process('<m:task id="t" name="\x80 500 \x96 fee"/>'));
  // Replaces the first match, the end of the XML declaration, so the file says what it is encoded
  // in.
  const declared = file.replace("?>", ' encoding="windows-1252"?>');
  expect(read(Buffer.from(declared, "latin1"))("t").properties.name).toBe("€ 500 – fee");
});

// The wrong byte is the é, a single byte that is invalid in UTF-8. It stands in column 6, after
// two spaces and three letters. The line must be 3, so a carriage return with a line feed counts
// as one line end.
test.each([
  ["broken markup", "<a>\n  <b>\n</a>", 3, /^Line 3, column \d+: unexpected close tag/],
  ["a document type", '<!DOCTYPE a [<!ENTITY x "y">]><a>&x;</a>', 1, /^Line 1, column \d+: .*DOCTYPE/],
  ["a wrong byte", "<a>\r\n\n  caf\xe9</a>", 3, /^Line 3, column 6: .*aren't valid/],
  ["another language", "<html/>", 1, /no BPMN 2.0 file: it begins with the element html/],
  ["no process", bpmnFile(""), 1, /no process/],
])("%s is refused with its line", (_, file, line, text) => {
  // If a model came out after all, there is no issue, and the check of the line fails.
  const [issue] = fromXml(Buffer.from(file, "latin1")).issues ?? [];
  expect(issue?.xmlLineNumber).toBe(line);
  // A parsing error has its place and message in `problem`; for the other refusals that field is
  // just a code, so the description is compared.
  expect(issue?.validatorSetName === "XML parsing" ? issue.problem : issue?.defaultDescription).toMatch(text);
});
