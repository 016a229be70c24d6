import type { IconName } from "../icons.ts";
import type { PropertyName } from "../properties.ts";
import type { Stencil } from "../stencil-set.ts";
import { outerLabel } from "../views/label.ts";
import { lineWidth, paint } from "../views/paint.ts";
import { circle, nodeView, path, sideMagnets } from "../views/svg.ts";
import { execution, general } from "./bundles.ts";
import { groups } from "./groups.ts";

const size = 42;
const center = size / 2;

function gatewayView(...mark: string[]): string {
  return nodeView(
    { magnets: sideMagnets(size, size) },
    path(`M${center} 0L${size} ${center}L${center} ${size}L0 ${center}Z`, {
      id: "bg_frame",
      fill: paint.gateway,
      stroke: paint.gatewayLine,
      "stroke-width": lineWidth,
      "stroke-linejoin": "round",
    }),
    ...mark,
    outerLabel("above", size, size),
  );
}

const pen = (width: number) => ({
  fill: "none",
  stroke: paint.gatewayLine,
  "stroke-width": width,
  "stroke-linecap": "round",
  "stroke-linejoin": "round",
});

const gateway = (
  id: string,
  title: string,
  description: string,
  icon: IconName,
  view: string,
  ...own: PropertyName[]
): Stencil => ({
  type: "node",
  id,
  title,
  description,
  groups: [groups.gateways],
  icon,
  iconColor: paint.gatewayLine,
  view,
  properties: general(...own, ...execution),
});

export const gateways: Stencil[] = [
  gateway(
    "ExclusiveGateway",
    "Exclusive gateway",
    "Takes the first flow whose condition is true.",
    "exclusive_databased",
    gatewayView(path("M16 16L26 26M26 16L16 26", pen(2))),
    "sequencefloworder",
  ),
  gateway(
    "InclusiveGateway",
    "Inclusive gateway",
    "Takes every flow whose condition is true, and waits for all of them where they join.",
    "inclusive",
    gatewayView(circle(center, center, 7, pen(2))),
    "sequencefloworder",
  ),
  gateway(
    "ParallelGateway",
    "Parallel gateway",
    "Takes all flows, and waits for all of them where they join.",
    "parallel",
    gatewayView(path("M21 14V28M14 21H28", pen(2))),
  ),
  gateway(
    "EventBasedGateway",
    "Event-based gateway",
    "Takes the flow whose event occurs first.",
    "event_based",
    gatewayView(
      circle(center, center, 11, pen(1)),
      circle(center, center, 8.5, pen(1)),
      path("M21 15.5L26.23 19.3L24.23 25.45H17.77L15.77 19.3Z", pen(1.25)),
    ),
  ),
];
