/**
 * The document that describes one diagram language: its elements, their drawings and properties, and the
 * rules for joining them. Hosts may hand in documents of their own, so keys are fixed and most are optional.
 */
export interface StencilSetJson {
  /** Identifies the set in stored models; ends with "#". */
  namespace: string;
  title?: string;
  description?: string;
  /** In palette order. */
  stencils: StencilJson[];
  propertyPackages?: PropertyPackageJson[];
  rules?: RulesJson;
}

/** A document that changes a loaded stencil set. Stencils and roles are named without the namespace. */
export interface StencilSetExtensionJson {
  namespace: string;
  /** The namespace of the set. */
  extends: string;
  /** Further stencils; they can't use the set's property packages. */
  stencils?: StencilJson[];
  /** Every stencil with one of the roles gets the properties. */
  properties?: { roles: string[]; properties: PropertyJson[] }[];
  removeproperties?: { stencil: string; properties: string[] }[];
  /** Taken out of the offer; models may still hold such shapes. */
  removestencils?: string[];
  rules?: Omit<RulesJson, "layoutRules">;
}

export interface StencilJson {
  type: "node" | "edge";
  /** Within the set; stored models name it. */
  id: string;
  /** A translation key. */
  title: string;
  description?: string;
  /** Palette groups. */
  groups?: string[];
  /** What rules call the stencil. Its own id is always a role, too. */
  roles?: string[];
  /** SVG markup, or the name of a file under "view/" at the set's base URL. */
  view: string;
  /** The icon of the palette, by name. */
  icon?: string;
  iconColor?: string;
  /** True for the stencil of the canvas. */
  mayBeRoot?: boolean;
  /** Packages whose properties the panel shows, in this order. */
  propertyPackages?: string[];
  /** Packages whose properties shapes carry and editors find, but the panel never shows. */
  hiddenPropertyPackages?: string[];
  selectablePropertyPackages?: string[];
  /** Own definitions; one with the id of a package's property takes its place. */
  properties?: PropertyJson[];
  /** The layout rules that run when such a shape changes. */
  layout?: LayoutEventJson[];
  /** The hooks that may replace a shape's data when it is written as triples, and when it is read. */
  serialize?: Partial<LayoutEventJson>;
  deserialize?: Partial<LayoutEventJson>;
  /** Shapes made from this stencil are shapes of that one, with this one's default values. */
  superId?: string;
  position?: number;
  fixedAspectRatio?: boolean;
  defaultAlign?: string;
  repositoryEntries?: unknown[];
  /** True refuses models that hold such a shape. */
  hide?: boolean;
}

interface LayoutEventJson {
  type: string;
}

export interface PropertyPackageJson {
  name: string;
  properties: PropertyJson[];
}

export interface PropertyJson {
  id: string;
  /** Chooses the editor and what the value does to the view. */
  type?: string;
  prefix?: string;
  title?: string;
  description?: string;
  placeholder?: string;
  /** The value of new shapes. */
  value?: string | number | boolean;
  /** Ids of view elements that show the value. */
  refToView?: string | string[];
  /** False: the panel entry starts hidden. */
  visible?: boolean;
  /** True: on the Basic tab. */
  isBasic?: boolean;
  /** True: a structured value that loading leaves as it is. */
  isJson?: boolean;
  isList?: boolean;
  list?: unknown[];
  readonly?: boolean;
  required?: boolean;
  optional?: boolean;
  directlyEditable?: boolean;
  /** The values of a "choice". */
  items?: ChoiceItemJson[];
  complexItems?: ComplexItemJson[];
  complexAttributeToView?: string;
  inverseBoolean?: boolean;
  fill?: boolean;
  stroke?: boolean;
  fillOpacity?: boolean;
  strokeOpacity?: boolean;
  lightness?: number;
  min?: number;
  max?: number;
  length?: number;
  dateFormat?: string;
  category?: string;
  popular?: boolean;
}

export interface ChoiceItemJson {
  value: string;
  title?: string;
  /** Ids of view elements that show while this is the value. */
  refToView?: string | string[];
  icon?: string;
}

export interface ComplexItemJson {
  id: string;
  name: string;
  type: string;
  optional?: boolean;
  width?: number;
  value?: unknown;
  disable?: boolean;
  items?: ChoiceItemJson[];
  complexItems?: ComplexItemJson[];
}

/** Rules refer to roles. A role with a "#" inside belongs to another set. */
export interface RulesJson {
  connectionRules?: ConnectionRuleJson[];
  cardinalityRules?: CardinalityRuleJson[];
  containmentRules?: ContainmentRuleJson[];
  morphingRules?: MorphingRuleJson[];
  layoutRules?: LayoutRuleJson[];
}

/** Edges with the role may run from → to. With a node's role: the node may sit on the border of "from". */
export interface ConnectionRuleJson {
  role: string;
  connects: { from: string; to?: string | string[] }[];
  /** Both ends must lie in the same container of this role, or both in none. */
  within?: string;
  /** The ends must not lie in, or be, the same container of this role. */
  across?: string;
}

/** A limit that is missing or 0 limits nothing. */
export interface CardinalityRuleJson {
  role: string;
  maximumOccurrence?: number;
  outgoingEdges?: { role: string; maximum: number }[];
  incomingEdges?: { role: string; maximum: number }[];
}

interface ContainmentRuleJson {
  role: string;
  contains: string[];
}

/** Stencils that share the role can replace each other. */
interface MorphingRuleJson {
  role: string;
  /** Offered first; the first edge among them is the default connection. */
  baseMorphs: string[];
  preserveBounds?: boolean;
  showInShapeMenu?: boolean;
}

/** The weight of each side of a shape for routing edges; the highest is preferred. */
export interface LayoutRuleJson {
  role: string;
  in?: SideWeightsJson;
  out?: SideWeightsJson;
  ins?: SideWeightsJson[];
  outs?: SideWeightsJson[];
}

export interface SideWeightsJson {
  /** Only for edges of this stencil. */
  edgeRole?: string;
  t?: number;
  r?: number;
  b?: number;
  l?: number;
}
