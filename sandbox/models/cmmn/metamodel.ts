import { createRequire } from "node:module";
import type { Box, Point } from "#sandbox/models/bpmn";

/** An element of CMMN's metamodel, with the members that the conversion uses. Which it has depends on its type. */
export interface Element {
  $type: string;
  /** Attributes outside the metamodel. */
  $attrs?: Record<string, string>;
  $descriptor?: { properties?: { name: string; isReference?: boolean }[] };
  id?: string;
  name?: string;
  documentation?: Element[];
  extensionElements?: Element;
  values?: Element[];
  /** Of documentation and annotations. */
  text?: string;
  /** Of expressions and of our extension. */
  body?: string;

  targetNamespace?: string;
  cases?: Element[];
  processes?: Element[];
  decisions?: Element[];
  artifacts?: Element[];
  externalRef?: string;
  casePlanModel?: Element;
  planItems?: Element[];
  planItemDefinitions?: Element[];
  sentries?: Element[];
  definitionRef?: Element;
  itemControl?: Element;
  defaultControl?: Element;
  requiredRule?: Element;
  repetitionRule?: Element;
  manualActivationRule?: Element;
  autoComplete?: boolean;
  isBlocking?: boolean;
  processRef?: string;
  caseRef?: string;
  decisionRef?: string;
  timerExpression?: Element;
  timerStart?: Element;

  entryCriteria?: Element[];
  exitCriteria?: Element[];
  sentryRef?: Element;
  onParts?: Element[];
  ifPart?: Element;
  condition?: Element;
  standardEvent?: string;
  sourceRef?: Element;
  targetRef?: Element;
  exitCriterionRef?: Element;

  CMMNDI?: Element;
  diagrams?: Element[];
  diagramElements?: Element[];
  cmmnElementRef?: Element;
  targetCMMNElementRef?: Element;
  label?: Element;
  bounds?: Box;
  waypoint?: Point[];
}

export interface Metamodel {
  create(type: string, members?: Partial<Record<keyof Element | keyof Box, unknown>>): Element;
  /** Also tells what the schema doesn't know. Rejects if the root is no `definitions`. */
  read(xml: string): Promise<{ definitions: Element; warnings: string[] }>;
  write(definitions: Element): string;
}

/** Our extension element. It holds, as JSON, what the standard has no place for. */
export const extensionType = "lumetry:Shape";

const extension = {
  name: "Lumetry",
  prefix: "lumetry",
  uri: "http://lumetry/cmmn",
  xml: { tagAlias: "lowerCase" },
  types: [
    { name: "Shape", superClass: ["Element"], properties: [{ name: "body", type: "String", isBody: true }] },
  ],
};

/** Character data, a comment or a tag. */
const markup = /<!\[CDATA\[.*?\]\]>|<!--.*?-->|<(?:"[^"]*"|'[^']*'|[^"'>])*>/gs;
/** Ids, and references to elements of the same file. */
const idAttribute = /(\s(?:id|(?!process|case|decision|external|structure)\w+Refs?)\s*=\s*)(["'])(.*?)\2/gs;
const encodedId = /^id-([\da-f]+)$/;

/** The library drops elements whose ids don't begin with a letter or have letters beyond ASCII. */
const encodeIds = (tag: string): string =>
  tag.startsWith("<!")
    ? tag
    : tag.replace(
        idAttribute,
        (_, start: string, quote: string, ids: string) =>
          start + quote + ids.replace(/\S+/g, encodeId) + quote,
      );

const encodeId = (id: string): string =>
  /^[a-z_][\w.-]*$/i.test(id) && !encodedId.test(id) ? id : `id-${Buffer.from(id).toString("hex")}`;

const decodeId = (id = ""): string => {
  const [, code] = encodedId.exec(id) ?? [];
  return code ? Buffer.from(code, "hex").toString() : id;
};

interface Named {
  name: string;
}

/** Only the schema of `cmmn-moddle` is used, because its code doesn't load in Node. */
export async function loadMetamodel(): Promise<Metamodel> {
  const [{ Moddle }, { Reader, Writer }] = await Promise.all([import("moddle"), import("moddle-xml")]);
  const require = createRequire(import.meta.url);
  // Copies, since a `Moddle` changes the schema that it gets.
  const schema = ["cmmn", "cmmndi", "dc", "di"].map((name) =>
    structuredClone(require(`cmmn-moddle/resources/cmmn/json/${name}.json`)),
  );
  // The library has this one as an attribute; the standard has it as an element.
  const startTrigger = schema[0].types.find(({ name }: Named) => name === "PlanItemStartTrigger");
  startTrigger.properties.find(({ name }: Named) => name === "standardEvent").isAttr = false;
  const model = new Moddle([...schema, extension]);
  return {
    create: (type, members) => model.create(type, members) as unknown as Element,
    async read(xml) {
      const reader = new Reader({ model, lax: true });
      const { rootElement, elementsById, warnings } = await reader.fromXML(
        xml.replace(markup, encodeIds),
        "cmmn:Definitions",
      );
      for (const element of Object.values(elementsById)) element.id = decodeId(element.id);
      return { definitions: rootElement as Element, warnings: warnings.map(({ message }) => message) };
    },
    write: (definitions) => new Writer({ format: true }).toXML(definitions),
  };
}
