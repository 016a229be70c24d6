/*
 * Builds the gateway stencils, each a diamond with its own mark inside. The marks are drawn as SVG
 * text, gatewayView sets them into the shared frame and label, and gateway adds the palette data
 * and the common execution properties.
 */
import { execution, general } from "../bundles.ts";
import type { IconName } from "../icons.ts";
import type { PropertyName } from "../properties.ts";
import type { Stencil } from "../stencil-set.ts";
import { outerLabel } from "../views/label.ts";
import { lineWidth, paint } from "../views/paint.ts";
import { circle, nodeView, path, sideMagnets } from "../views/svg.ts";
import { groups } from "./groups.ts";

/**
 * The marks below use fixed coordinates around the center at 20, so a new size would leave them
 * off center.
 */
const size = 40;
const center = size / 2;

/**
 * With size 40 the frame runs through 20,0, 40,20, 20,40 and 0,20. The marks follow the frame
 * because later elements are painted on top; before it, the fill would cover them.
 */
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

/**
 * Nothing is filled, so closed shapes such as the circles and the pentagon stay outlines and don't
 * cover each other.
 */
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

/**
 * Only the gateways that check conditions on their flows get sequencefloworder.
 */
export const gateways: Stencil[] = [
  gateway(
    "ExclusiveGateway",
    "Exclusive gateway",
    "Takes the first flow whose condition is true.",
    "exclusive_databased",
    gatewayView(path("M15 15L25 25M25 15L15 25", pen(2))),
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
    gatewayView(path("M20 13V27M13 20H27", pen(2))),
  ),
  gateway(
    "EventBasedGateway",
    "Event-based gateway",
    "Takes the flow whose event occurs first.",
    "event_based",
    gatewayView(
      circle(center, center, 11, pen(1)),
      circle(center, center, 8.5, pen(1)),
      path("M20 14.5L25.23 18.3L23.23 24.45H16.77L14.77 18.3Z", pen(1.25)),
    ),
  ),
];
