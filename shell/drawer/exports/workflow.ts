/*
 * Builds a BPMN model that repeats recorded calls: a start event, one HTTP task for each call in
 * the given order and an end event, joined by sequence flows. The shapes come first, then the
 * flows, which need the ids of their targets, and last the positions, when placed also notes the
 * flow that leaves a shape. Headers are masked, and the recorded texts of a request pass through
 * literal, so the engine takes them as data and not as expressions.
 */
import { newId } from "#base/id";
import type { AppContext } from "#shell/context";
import { tokenEndpoint } from "#shell/credentials";
import { type ApiCallRecord, maskHeaders } from "#shell/net";
import { readLoginSettings } from "#shell/settings";
import { bodyText, isOpaqueBody } from "../draft.ts";
import { buildExportUrl, encodedAddress } from "./export-url.ts";
import { buildServiceAuthSettings, isForeignCall } from "./service-auth.ts";

/**
 * A shape that has no position yet. sequenceFlow and placed both need its size; placed then
 * replaces width and height by bounds.
 */
interface Shape {
  resourceId: string;
  stencil: { id: string };
  properties: Record<string, unknown>;
  width: number;
  height: number;
}

/** Stored models carry this name of the stencil set, so it never changes. */
const stencilSet = "http://lumetry/stencilset/bpmn2.0#";

const columns = 7;
const columnWidth = 160;
const rowHeight = 140;

/**
 * Each use gives another id, so a shape gets its id once and flows refer to it through the shape.
 */
const resourceId = () => `sid-${newId().toUpperCase()}`;

const event = (id: string): Shape => ({
  resourceId: resourceId(),
  stencil: { id },
  properties: {},
  width: 30,
  height: 30,
});

/** A workflow model that makes the calls one after the other. */
export function workflowModel(records: readonly ApiCallRecord[], appCtx: AppContext) {
  const tasks = records.map((record, index) => httpTask(record, index, appCtx));
  const shapes = [event("StartNoneEvent"), ...tasks, event("EndNoneEvent")];
  // The slice shifts the targets by one, so shapes[index] is the shape before the target. Two
  // calls make four shapes and three flows. flows[index] therefore leaves shapes[index], and the
  // end event finds undefined there.
  const flows = shapes.slice(1).map((target, index) => sequenceFlow(shapes[index] as Shape, target));
  // Eight calls make ten shapes and thus two rows. The columns need (7 + 1) * 160 = 1280, so the
  // width stays at 1600. The height exceeds 1050 from seven rows on, with (7 + 1) * 140 = 1120.
  const rows = Math.ceil(shapes.length / columns);
  return {
    modelId: "1",
    resourceId: "canvas",
    stencil: { id: "BPMNDiagram" },
    stencilset: { namespace: stencilSet, url: "../editor/stencilsets/bpmn2.0/bpmn2.0.json" },
    properties: {
      process_id: "generatedWFModel",
      name: "Calls of the API Drawer",
      documentation: "Makes the calls of the API Drawer again, one after the other.",
      isexecutable: true,
    },
    bounds: box(0, 0, Math.max(1600, (columns + 1) * columnWidth), Math.max(1050, (rows + 1) * rowHeight)),
    childShapes: [...shapes.map((shape, index) => placed(shape, index, flows[index]?.resourceId)), ...flows],
  };
}

function httpTask(record: ApiCallRecord, index: number, appCtx: AppContext): Shape {
  const { method, url, header, data, service } = record;
  // Made for foreign calls too, but used only for the others. Where it has no address or client
  // id, the platform's token endpoint and the login settings fill in below.
  const settings = buildServiceAuthSettings(service, appCtx);
  const isForeign = isForeignCall(record, appCtx);
  // Such a body can't be written as text, so the task gets an empty one and its documentation says
  // so.
  const isContent = isOpaqueBody(record);
  // The task fetches a token of its own, which a foreign host must not get.
  const headerLines = Object.entries(maskHeaders(header))
    .filter(([name]) => isForeign || name.toLowerCase() !== "authorization")
    .map(([name, value]) => `${name}: ${value}`);
  return {
    resourceId: resourceId(),
    stencil: { id: "HttpTask" },
    width: 100,
    height: 80,
    properties: {
      name: `${method.toUpperCase()} ${url.split("/").filter(Boolean).at(-1) ?? "/"}`,
      documentation: `${method.toUpperCase()} ${url}${isContent ? `\n${missingUpload}` : ""}`,
      httptaskrequestmethod: literal(method.toUpperCase()),
      httptaskrequesturl: literal(encodedAddress(buildExportUrl(record, false, appCtx).raw)),
      httptaskrequestheaders: literal(headerLines.join("\n")),
      httptaskrequestbody: isContent ? "" : literal(bodyText(data)),
      httptaskresultvariableprefix: `call${index + 1}`,
      httptasksaveresponseasjson: true,
      authenticationdetails: isForeign
        ? { useCurrentAuthToken: false, useConnectionAuthToken: false }
        : {
            ...settings,
            authenticationUrl: settings.authenticationUrl ?? tokenEndpoint(appCtx),
            clientId: settings.clientId ?? readLoginSettings().clientId,
          },
    },
  };
}

const missingUpload = "The call uploaded content, which an HTTP task can't. It is sent without a body.";

/**
 * A recorded text as the engine takes it: an expression gives the characters that would begin one. The engine would
 * otherwise fill in variables, and so send the results of other calls to a foreign host.
 */
const literal = (text: string): string =>
  text.replace(/\\*[$#](?=\{)/g, (start) => `\${${JSON.stringify(start)}}`);

/** Rows alternate their direction, so that no flow crosses the model. */
function placed({ width, height, ...shape }: Shape, index: number, outgoing: string | undefined) {
  const row = Math.floor(index / columns);
  const inRow = index % columns;
  // Index 6 ends the first row in column 6, and index 7 begins the second in column 7 - 1 - 0 = 6,
  // right below it. The flow between them is a short vertical line.
  const column = row % 2 === 0 ? inRow : columns - 1 - inRow;
  // A cell is measured for a task of 100 by 80. An event of 30 by 30 is moved by (100 - 30) / 2 =
  // 35 and (80 - 30) / 2 = 25, which centers it in line with the tasks.
  const x = 100 + column * columnWidth + (100 - width) / 2;
  const y = 100 + row * rowHeight + (80 - height) / 2;
  return {
    ...shape,
    bounds: box(x, y, x + width, y + height),
    childShapes: [],
    dockers: [],
    outgoing: outgoing ? [{ resourceId: outgoing }] : [],
  };
}

/**
 * The dockers are the middles of both shapes, counted from each shape's own corner: 15, 15 for an
 * event and 50, 40 for a task. That is why flows can be built before the shapes have positions.
 */
const sequenceFlow = (source: Shape, target: Shape) => ({
  resourceId: resourceId(),
  stencil: { id: "SequenceFlow" },
  properties: {},
  bounds: box(0, 0, 0, 0),
  childShapes: [],
  dockers: [source, target].map(({ width, height }) => ({ x: width / 2, y: height / 2 })),
  outgoing: [{ resourceId: target.resourceId }],
  target: { resourceId: target.resourceId },
});

const box = (left: number, top: number, right: number, bottom: number) => ({
  upperLeft: { x: left, y: top },
  lowerRight: { x: right, y: bottom },
});
