/*
 * Holds a fixed claim process as diagram JSON, built with two helpers that expand short tuples
 * into shapes and flows. Shapes refer to each other by id: a node lists its outgoing flows, and
 * each flow names its target.
 */
import type { DiagramJson, ShapeJson } from "#diagram/shapes";

/**
 * `box` is left, top, width and height, counted from the parent. The task `approve` at 40, 80
 * inside `payout` at 430, 60 therefore lies at 470, 140 on the canvas.
 */
const node = (
  id: string,
  stencil: string,
  name: string,
  box: [number, number, number, number],
  next: string[] = [],
): ShapeJson => ({
  resourceId: id,
  stencil: { id: stencil },
  properties: { name },
  bounds: { upperLeft: { x: box[0], y: box[1] }, lowerRight: { x: box[0] + box[2], y: box[1] + box[3] } },
  outgoing: next.map((resourceId) => ({ resourceId })),
});

/**
 * The first and last dockers count from the upper left of the source and the target, those between
 * from the canvas. In `f4`, 21, 21 is the middle of the gateway, and 340, 400 is a corner straight
 * below it, level with the middle of `refuse`.
 */
const flow = (id: string, target: string, dockers: [number, number][], name = ""): ShapeJson => ({
  resourceId: id,
  stencil: { id: "SequenceFlow" },
  properties: { name },
  outgoing: [{ resourceId: target }],
  target: { resourceId: target },
  dockers: dockers.map(([x, y]) => ({ x, y })),
});

/** A small process with most of what diagrams are made of. */
export const sampleModel: DiagramJson = {
  properties: { process_id: "claimIntake", name: "Claim intake" },
  childShapes: [
    node("received", "StartNoneEvent", "Claim received", [60, 165, 30, 30], ["f1"]),
    node("read", "UserTask", "Read documents", [150, 140, 100, 80], ["f2"]),
    node("covered", "ExclusiveGateway", "Covered?", [319, 159, 42, 42], ["f3", "f4"]),
    {
      ...node("payout", "SubProcess", "Pay out", [430, 60, 330, 240], ["f5"]),
      childShapes: [
        node("approve", "UserTask", "Approve payout", [40, 80, 100, 80], ["f6", "late"]),
        node("sign", "SignatureTask", "Sign settlement", [200, 80, 100, 80]),
      ],
    },
    { ...node("late", "BoundaryTimerEvent", "2 days", [505, 205, 30, 30]), dockers: [{ x: 50, y: 79 }] },
    node("refuse", "MailTask", "Send refusal", [430, 360, 100, 80], ["f7"]),
    node("settled", "EndNoneEvent", "Settled", [840, 165, 30, 30]),
    node("refused", "EndNoneEvent", "Refused", [840, 385, 30, 30]),
    flow("f1", "read", [
      [15, 15],
      [50, 40],
    ]),
    flow("f2", "covered", [
      [50, 40],
      [21, 21],
    ]),
    flow(
      "f3",
      "payout",
      [
        [21, 21],
        [165, 120],
      ],
      "yes",
    ),
    flow(
      "f4",
      "refuse",
      [
        [21, 21],
        [340, 400],
        [50, 40],
      ],
      "no",
    ),
    flow("f5", "settled", [
      [165, 120],
      [15, 15],
    ]),
    flow("f6", "sign", [
      [50, 40],
      [50, 40],
    ]),
    flow("f7", "refused", [
      [50, 40],
      [15, 15],
    ]),
  ],
};
