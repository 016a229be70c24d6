import type { BpmnFile } from "../language/bpmn-file.ts";
import { foreignPart, type XmlElement } from "../xml/index.ts";
import { type LeftOut, quotedName } from "./import-notes.ts";

/** Diagram information, schema hints and this converter's own extensions, which `exact/` reads. */
const technicalName = /^(bpmndi|di|dc|xsi|lumetry):/;

/** Elements that only repeat what others say, or that declare what counts only where it is referred to. */
const redundantElement =
  /^(incoming|outgoing|laneSet|(flowNode|source|target)Ref|(in|out)putSet|import|itemDefinition|category|resource|interface|dataStore|error)$/;

/** Attributes that say nothing about behavior. */
const descriptiveAttribute = /^(id|gatewayDirection|textFormat|processType)$/;

/** The defaults of BPMN, which many tools write out. */
const defaultValue = /^(|false|0|None|##unspecified|##WebService)$/;

/** Elements that are taken for granted, so that only their content can be unread. A trigger has chosen a stencil. */
const container = /^(extensionElements|ioSpecification)$|EventDefinition$/;

/** How many places a warning lists. */
const maxPlaces = 5;

interface Unread {
  /** Such as "element property" or "attribute isClosed"; the bare name for an extension. */
  readonly what: string;
  readonly element: XmlElement;
  /** The nearest shape or top-level element, by which the user finds it. */
  readonly owner: XmlElement;
  readonly isExtension?: boolean;
}

/**
 * Names each kind of element and attribute that the import never asked for, so it must run after all reading.
 * @param imported the elements that became shapes
 * @param reported elements without a shape that another warning names as a whole
 */
export function findUnread(
  file: BpmnFile,
  imported: ReadonlySet<XmlElement>,
  reported: ReadonlySet<XmlElement>,
): LeftOut[] {
  const { definitions } = file;
  const shapeNames = new Set([...imported].map(({ attributes }) => attributes.get("name")));

  /** Whether an attribute only repeats a name that the model has, or refers to a message without one. */
  const addsNothing = (element: XmlElement, name: string, value: string): boolean => {
    if (name === "name") return shapeNames.has(value) || element.name === "linkEventDefinition";
    if (name === "messageRef") return !file.find(value)?.attributes.get("name");
    return defaultValue.test(value) || value === element.attributes.get("name");
  };

  function* unreadAttributes(element: XmlElement, owner: XmlElement): Generator<Unread> {
    for (const [name, value] of element.unreadAttributes()) {
      const extension = foreignPart(name);
      if (extension) yield { what: extension, element, owner, isExtension: true };
      else if (
        !technicalName.test(name) &&
        !descriptiveAttribute.test(name) &&
        !addsNothing(element, name, value)
      )
        yield { what: `attribute ${name}`, element, owner };
    }
  }

  function* unreadChildren(parent: XmlElement, owner: XmlElement): Generator<Unread> {
    for (const element of parent.children) {
      const { name } = element;
      const isShape = imported.has(element);
      if (!isShape && (reported.has(element) || isRedundant(element))) continue;
      if (isShape || parent.wasAskedFor(name) || container.test(name)) {
        const nextOwner = isShape || parent === definitions ? element : owner;
        yield* unreadAttributes(element, nextOwner);
        yield* unreadChildren(element, nextOwner);
      } else if (parent.name === "extensionElements") {
        yield { what: foreignPart(name) ?? name, element, owner, isExtension: true };
      } else yield { what: `element ${foreignPart(name) ?? name}`, element, owner };
    }
  }

  // The root's own attributes describe the file and the tool that wrote it.
  const found = [...unreadChildren(definitions, definitions)];
  const standard = found.filter(({ isExtension }) => !isExtension);
  const kinds = new Set(standard.map(({ what }) => what));
  return [
    ...[...kinds].flatMap((kind) => describe(standard.filter(({ what }) => what === kind))),
    ...describeExtensions(found.filter(({ isExtension }) => isExtension)),
  ];
}

function isRedundant({ name, attributes, text }: XmlElement): boolean {
  if (name === "documentation") return text.trim() === "";
  // A data association needs such an end in its step.
  if (/^data(In|Out)put$/.test(name)) return !attributes.get("name");
  return technicalName.test(name) || redundantElement.test(name);
}

/** One entry for all occurrences of one element or attribute. */
function describe(occurrences: readonly Unread[]): LeftOut[] {
  const [first] = occurrences;
  if (!first) return [];
  const places = [...new Set(occurrences.map(placeOf))];
  const more = places.length > maxPlaces ? ` and ${places.length - maxPlaces} more` : "";
  const text = `The ${first.what} was left out: ${places.slice(0, maxPlaces).join(", ")}${more}.`;
  return [{ element: first.element, text }];
}

function placeOf({ element, owner }: Unread): string {
  const place = owner.name === "definitions" ? "in the file" : `in ${quotedName(owner)}`;
  return element !== owner && (element.get("name") || element.id) ? `${quotedName(element)} ${place}` : place;
}

/** One entry for all, because most of them only hold colors and the like. */
function describeExtensions(found: readonly Unread[]): LeftOut[] {
  const names = [...new Set(found.map(({ what }) => what))].join(", ");
  const element = found[0]?.element;
  return element ? [{ element, text: `Extensions of other tools were left out: ${names}.` }] : [];
}
