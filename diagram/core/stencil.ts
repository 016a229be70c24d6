import type { PropertyJson, StencilJson } from "#diagram/stencilsets";
import { type EdgeFigure, type NodeFigure, readEdgeFigure, readNodeFigure } from "./figure.ts";
import { type Property, readProperty } from "./property.ts";
import { translated } from "./translated.ts";
import { parseView } from "./view-markup.ts";

interface StencilBase {
  /** The namespace of the set and the local id. */
  readonly id: string;
  /** Stored models name the stencil by it. */
  readonly localId: string;
  readonly title: string;
  readonly description: string;
  readonly groups: readonly string[];
  /** With the namespace of the set; the id is one of them. */
  readonly roles: ReadonlySet<string>;
  readonly icon: string | undefined;
  readonly iconColor: string | undefined;
  readonly position: number;
  readonly mayBeRoot: boolean;
  /** Models with such a shape are refused. */
  readonly isRefused: boolean;
  readonly hasFixedAspectRatio: boolean;
  /** The names of the layout rules that keep such shapes in order. */
  readonly layout: readonly string[];
  /** By key, in the order of the panel. */
  readonly properties: ReadonlyMap<string, Property>;
  /** Those whose value shows in the drawing. */
  readonly shownProperties: readonly Property[];
  /** The values of a new shape. */
  readonly defaults: ReadonlyMap<string, unknown>;
}

/** A kind of node. */
export interface NodeStencil extends StencilBase {
  readonly type: "node";
  readonly figure: NodeFigure;
}

/** A kind of edge. */
export interface EdgeStencil extends StencilBase {
  readonly type: "edge";
  readonly figure: EdgeFigure;
}

export type Stencil = NodeStencil | EdgeStencil;

type Packages = ReadonlyMap<string, readonly PropertyJson[]>;

export function readStencil(
  json: StencilJson,
  namespace: string,
  packages: Packages,
  place: number,
): Stencil {
  const missing = (what: string) =>
    new Error(`DIAGRAM.Core.StencilSet.Stencil(construct): ${what} is not defined.`);
  if (json.type !== "node" && json.type !== "edge") throw missing("Type");
  if (!json.id) throw missing("Id");
  if (!json.title) throw missing("Title");
  if (!json.view?.includes("<")) {
    throw new Error("DIAGRAM.Core.StencilSet.Stencil(_loadSVGOnFailure): Loading SVG document failed.");
  }

  const properties = readProperties(json, packages);
  const base: StencilBase = {
    id: namespace + json.id,
    localId: json.id,
    title: translated(json, "title"),
    description: translated(json, "description"),
    groups: json.groups ?? [],
    roles: new Set([...(json.roles ?? []), json.id].map((role) => namespace + role)),
    icon: json.icon,
    iconColor: json.iconColor,
    position: json.position || place,
    mayBeRoot: json.mayBeRoot === true,
    isRefused: json.hide === true,
    hasFixedAspectRatio: json.fixedAspectRatio === true,
    layout: (json.layout ?? []).map(({ type }) => type),
    properties,
    shownProperties: [...properties.values()].filter(
      ({ refToView, items }) => refToView.length > 0 || items.some((item) => item.refToView.length > 0),
    ),
    defaults: new Map(Array.from(properties.values(), ({ key, value }) => [key, value])),
  };
  if (json.type === "node") {
    const figure = once(() => readNodeFigure(parseView(json.view), base.title));
    return {
      ...base,
      type: "node",
      get figure() {
        return figure();
      },
    };
  }
  const figure = once(() => readEdgeFigure(parseView(json.view)));
  return {
    ...base,
    type: "edge",
    get figure() {
      return figure();
    },
  };
}

/** Reading a drawing takes long, and a diagram needs few of them, so each is read when it is first wanted. */
function once<Value extends object>(read: () => Value): () => Value {
  let value: Value | undefined;
  return () => {
    value ??= read();
    return value;
  };
}

/** A later definition of a key takes the place of an earlier one. */
function readProperties(json: StencilJson, packages: Packages): Map<string, Property> {
  const taken = (names: string[] | undefined) => (names ?? []).flatMap((name) => packages.get(name) ?? []);
  const shown = (definitions: readonly PropertyJson[]) =>
    definitions.map((json) => readProperty(json, false));
  const hidden = (definitions: readonly PropertyJson[]) =>
    definitions.map((json) => readProperty(json, true));
  const properties = new Map<string, Property>();
  for (const property of [
    ...shown(taken(json.propertyPackages)),
    ...hidden(taken(json.hiddenPropertyPackages)),
    ...hidden(taken(json.selectablePropertyPackages)),
    ...shown(json.properties ?? []),
  ]) {
    if (property) properties.set(property.key, property);
  }
  return properties;
}
