import { isRecord, isSameJson, readList, readRecord, readText, storedValue } from "#base/json";
import type { AbstractShape } from "#diagram/shapes";
import type { EditorVariant } from "#modelers/frame";
import { isTrue } from "#modelers/values";

type TaskNatureRules = EditorVariant["taskNature"];

export interface TaskNature {
  /** Empty for no task nature. */
  readonly deliveryType: string;
  /** The id of the linked task. */
  readonly selectedSingleTaskNature: string;
  readonly shareComments: boolean;
}

/** `undefined` for an unreadable value. */
export function readTaskNature(value: unknown): TaskNature | undefined {
  const stored = storedValue(value) || {};
  if (!isRecord(stored)) return undefined;
  return {
    deliveryType: readText(stored.deliveryType),
    selectedSingleTaskNature: readText(readList(stored.linkedTask)[0]),
    shareComments: isTrue(stored.shareComments),
  };
}

/** Unknown members of `previous` are kept, unless the task nature is removed. */
export function writeTaskNature(
  nature: TaskNature,
  previous: unknown,
  { sharesComments }: TaskNatureRules,
): unknown {
  if (isSameJson(nature, readTaskNature(previous))) return previous;
  const { deliveryType, selectedSingleTaskNature, shareComments } = nature;
  if (!deliveryType) return "";
  const linkedTask = [selectedSingleTaskNature];
  return {
    ...readRecord(storedValue(previous)),
    deliveryType,
    linkedTask,
    ...(sharesComments && { shareComments }),
  };
}

/** The other user tasks, by the id that a link stores. */
export const linkableTasks = (
  canvas: AbstractShape,
  task: AbstractShape,
  { linksNestedTasks }: TaskNatureRules,
): Map<string, AbstractShape> =>
  new Map(
    (linksNestedTasks ? canvas.getChildShapes(true) : canvas.children)
      .filter((shape) => shape !== task && shape.stencil.idWithoutNs === "UserTask")
      .map((shape) => [readText(shape.properties.get("diagram-overrideid")) || shape.resourceId, shape]),
  );
