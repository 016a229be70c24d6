/** The library brings no types. These are the members of DMN's metamodel that the conversion uses. */
declare module "dmn-moddle" {
  // Except for the type and the foreign attributes, members are optional, because a file may omit
  // them.
  export interface Element {
    $type: string;
    /** Attributes outside the metamodel. */
    $attrs: Record<string, string | undefined>;
    id?: string;
    name?: string;
    label?: string;
    description?: string;
    typeRef?: string;
  }

  export interface Expression extends Element {
    text?: string;
    expressionLanguage?: string;
  }

  export interface ItemDefinition extends Element {
    /**
     * A file's `typeConstraint` also arrives in `allowedValues`, since document.ts renames that
     * tag before parsing.
     */
    isCollection?: boolean;
    allowedValues?: Expression;
    itemComponent?: ItemDefinition[];
  }

  export interface DecisionTable extends Element {
    /**
     * Not optional, unlike its neighbours: in DMN, a table without the attribute has the policy
     * UNIQUE.
     */
    hitPolicy: string;
    aggregation?: string;
    input?: (Element & { inputExpression?: Expression; inputValues?: Expression })[];
    output?: (Element & { outputValues?: Expression; defaultOutputEntry?: Expression })[];
    rule?: (Element & {
      inputEntry?: Expression[];
      outputEntry?: Expression[];
      annotationEntry?: Expression[];
    })[];
  }

  export interface Reference {
    /**
     * A reference within the file looks like "#a". The part after the last # is rewritten by the
     * same rule as ids, so that both still agree.
     */
    href: string;
  }

  /** A decision, a decision service, or another node of a requirements graph. */
  export interface DrgElement extends Element {
    variable?: Element;
    extensionElements?: { values?: Element[] };
    decisionLogic?: Element;
    informationRequirement?: { requiredDecision?: Reference }[];
    outputDecision?: Reference[];
    inputDecision?: Reference[];
  }

  export interface Shape {
    dmnElementRef?: Element;
    bounds?: { x: number; y: number; width: number; height: number };
    /**
     * The waypoints' y is where a decision service is divided into outputs and encapsulated
     * decisions.
     */
    decisionServiceDividerLine?: { waypoint?: { y: number }[] };
  }

  export interface Definitions extends Element {
    namespace?: string;
    expressionLanguage?: string;
    itemDefinition?: ItemDefinition[];
    drgElement?: DrgElement[];
    dmnDI?: { diagrams?: { diagramElements?: Shape[] }[] };
  }

  export class DmnModdle {
    create(type: string, properties?: object): Element;
    /**
     * Elements that can't be read don't reject the promise. They are only reported in `warnings`,
     * so a caller that ignores these loses parts of the file silently.
     */
    fromXML(xml: string): Promise<{ rootElement: Definitions; warnings: { message: string }[] }>;
    toXML(root: Element, options: { format: boolean }): Promise<{ xml: string }>;
  }
}
