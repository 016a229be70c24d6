/*
 * Checks that ids are well formed and unique, that shapes are of a known kind and in their place,
 * and that whatever a shape refers to exists. The three exported generators take the same model
 * and share no state, so they can run in any order. They walk the shapes and yield a finding
 * together with the shape it concerns, which lets an issue lead back to its element.
 */
import { isRecord, recordOf } from "../model/json-value.ts";
import { type Model, referencesOf, type Shape } from "../model/model.ts";
import { isBoundaryEvent, isEdge, isFlowNode, stencils } from "../model/stencils.ts";
import { call, type Finding, nameInSentence } from "./finding.ts";
import { textOf } from "./property.ts";

/** Ids are unique, and words by which expressions and other files can refer to them. */
export function* findWrongIds({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    const id = textOf(shape.properties, "overrideid");
    // An overrideid is optional, so an empty one is no fault.
    if (!id || /^[\p{L}\p{N}_.:-]+$/u.test(id)) continue;
    yield {
      shape,
      problem: "ID_INVALID",
      text: `The id “${id}” of ${nameInSentence(shape)} has characters that aren't allowed. Use letters, digits, "_", "-" and ".".`,
    };
  }
  // Maps an id to the first shape that has it. Resource ids go in before any overrideid, so that
  // an overrideid is also compared with shapes further down the list: if shape a has the
  // overrideid b and shape b comes later, the finding is on a.
  const owners = new Map<string, Shape>();
  for (const shape of shapes) {
    const first = owners.get(shape.id);
    if (first) {
      yield {
        shape,
        problem: "ID_REPEATED",
        text: `${call(shape)} and ${nameInSentence(first)} have the same id, ${shape.id}. Delete one of them and draw it again.`,
      };
    } else owners.set(shape.id, shape);
  }
  for (const shape of shapes) {
    const ownId = textOf(shape.properties, "overrideid");
    const other = owners.get(ownId);
    // Without the test for an empty text, the second shape that has no overrideid would count as a
    // repeat of the first. An overrideid that equals the shape's own resource id is no repeat
    // either.
    if (!ownId || other === shape) continue;
    if (other) {
      yield {
        shape,
        problem: "ID_REPEATED",
        text: `${call(shape)} and ${nameInSentence(other)} have the same id, ${ownId}. Give one of them another id.`,
      };
    } else owners.set(ownId, shape);
  }
}

export function* findUnknownShapes({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    if (!stencils.has(shape.kind)) {
      yield {
        shape,
        problem: "ELEMENT_UNKNOWN",
        text: `${call(shape)} is of an unknown kind, ${shape.kind}. Replace it by an element of the palette.`,
      };
    }
    // Having a host isn't enough: it must be a flow node.
    if (isBoundaryEvent(shape.kind) && !(shape.host && isFlowNode(shape.host.kind))) {
      yield {
        shape,
        problem: "EVENT_UNATTACHED",
        text: `${call(shape)} belongs on the border of an activity. Drag it there.`,
      };
    }
  }
}

/** References resolve: to shapes, and to the messages, signals and escalations of the process. */
export function* findBrokenReferences({ shapes, properties }: Model): Iterable<Finding> {
  // A reference may use either id of a shape, so both are looked up.
  const ids = new Set(shapes.flatMap(({ id, properties: own }) => [id, textOf(own, "overrideid")]));
  const definitions = [
    { property: "messageref", title: "message", known: idsIn(properties.messagedefinitions) },
    { property: "signalref", title: "signal", known: idsIn(properties.signaldefinitions) },
    { property: "escalationref", title: "escalation", known: idsIn(properties.escalationdefinitions) },
  ];
  for (const shape of shapes) {
    const { target } = shape.record;
    const named = [...referencesOf(shape.record), ...(target ? [target.resourceId] : [])];
    // Stops at the first lost id, so a shape with several of them gets one finding here.
    const lost = named.find((id) => !ids.has(id));
    if (lost !== undefined) {
      yield {
        shape,
        problem: "REFERENCE_LOST",
        text: isEdge(shape.kind)
          ? `${call(shape)} leads to ${lost}, which doesn't exist. Connect it again, or delete it.`
          : `A flow ${lost} should begin at ${nameInSentence(shape)}, but doesn't exist. Draw it again, or save the model in the modeler, which removes the reference.`,
      };
    }
    for (const { property, title, known } of definitions) {
      const name = textOf(shape.properties, property);
      // The value of an expression is known only at run time, so it can't be looked up among the
      // definitions.
      if (!name || known.has(name) || name.includes("${")) continue;
      yield {
        shape,
        problem: "REFERENCE_LOST",
        text: `${call(shape)} names the ${title} ${name}, which the process doesn't define. Choose another one, or define it in the properties of the process.`,
      };
    }
    // Empty is a valid choice here: then everything is undone.
    const activity = textOf(shape.properties, "activityref");
    if (activity && !ids.has(activity)) {
      yield {
        shape,
        problem: "REFERENCE_LOST",
        text: `${call(shape)} undoes the activity ${activity}, which doesn't exist. Enter the id of another one, or none to undo all.`,
      };
    }
  }
}

/**
 * Anything but a list gives an empty set, so each fixed name that needs it is then reported as
 * undefined. Entries that aren't records are passed over.
 */
function idsIn(value: unknown): Set<unknown> {
  const list = recordOf(value);
  return new Set(Array.isArray(list) ? list.flatMap((item) => (isRecord(item) ? [item.id] : [])) : []);
}
