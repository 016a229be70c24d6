import type { WorkflowModelerElement } from "#modelers/workflow";
import {
  type Breakpoint,
  type DebugActivity,
  type DebugState,
  isBoundaryEvent,
  type PathMark,
} from "#perspectives/process/debugger/run";
import { tokens } from "#shell/theme";
import {
  colourBorder,
  colourLine,
  combine,
  drawActivityBadge,
  drawBreakpointMarker,
  drawHoverBox,
  drawLineBadge,
  drawStatusIcon,
  type Overlay,
} from "./overlays.ts";

export type Progress = Pick<DebugState, "passed" | "current" | "breakpoints" | "hitIndex">;

const { figure } = tokens;
const noProgress: Progress = { passed: [], current: [], breakpoints: [], hitIndex: -1 };

export function breakpointColour({ isDisabled }: Breakpoint, isHit: boolean): string {
  if (isHit) return figure.breakpointHit;
  return isDisabled ? figure.breakpointOff : figure.breakpoint;
}

/** Shows a debug run on the modeler's canvas. A step redraws only the shapes that it concerns. */
export class CanvasMarks {
  readonly #modeler: Pick<WorkflowModelerElement, "decorateShape">;
  /** What removes the marks and the hover box of a shape, by its resource id. */
  readonly #marks = new Map<string, () => void>();
  readonly #hoverBoxes = new Map<string, () => void>();
  readonly #passed = new Map<string, PathMark>();
  #shown = noProgress;
  #boxesTakePress = false;

  constructor(modeler: Pick<WorkflowModelerElement, "decorateShape">) {
    this.#modeler = modeler;
  }

  paintProgress(progress: Progress): void {
    const before = this.#shown;
    this.#shown = progress;
    // A mark keeps its place in the path, and its identity while its count is the same.
    const gone = before.passed.filter((mark, index) => mark !== progress.passed[index]);
    const added = progress.passed.filter((mark, index) => mark !== before.passed[index]);
    for (const { resourceId } of gone) this.#passed.delete(resourceId);
    for (const mark of added) this.#passed.set(mark.resourceId, mark);

    const changed = new Set([...gone, ...added].map(({ resourceId }) => resourceId));
    for (const { current, breakpoints } of [before, progress]) {
      if (before.current !== progress.current)
        for (const { resourceId, outPath } of current) changed.add(resourceId).add(outPath ?? resourceId);
      if (before.breakpoints !== progress.breakpoints || before.hitIndex !== progress.hitIndex)
        for (const each of breakpoints) if (each.type === "activity") changed.add(each.actId);
    }
    for (const resourceId of changed) this.#decorate(this.#marks, resourceId, this.#overlaysOf(resourceId));
  }

  /** Gives these elements hover boxes, and no others. */
  showHoverBoxes(ids: ReadonlySet<string>, setSelectedAct: (id: string) => void, takesPress: boolean): void {
    const isSameKind = takesPress === this.#boxesTakePress;
    this.#boxesTakePress = takesPress;
    for (const id of this.#hoverBoxes.keys())
      if (!isSameKind || !ids.has(id)) this.#decorate(this.#hoverBoxes, id, []);
    for (const id of ids)
      if (!this.#hoverBoxes.has(id))
        this.#decorate(this.#hoverBoxes, id, [drawHoverBox(setSelectedAct, takesPress)]);
  }

  clear(): void {
    this.paintProgress(noProgress);
    this.showHoverBoxes(new Set(), () => {}, false);
  }

  #overlaysOf(resourceId: string): Overlay[] {
    const { current, breakpoints, hitIndex } = this.#shown;
    const mark = this.#passed.get(resourceId);
    if (mark?.type === "line")
      return [
        colourLine(figure.passed),
        ...(mark.multipleInstance ? [drawLineBadge(mark.multipleInstance)] : []),
      ];

    const overlays: Overlay[] = [];
    const entry = current.find((each) => each.resourceId === resourceId);
    if (entry || current.some(({ outPath }) => outPath === resourceId))
      overlays.push(colourBorder(figure.current));
    else if (mark) overlays.push(colourBorder(figure.passed));
    const count = mark ? (mark.multipleInstance ?? 1) + (entry ? 1 : 0) : 0;
    if (count > 1) overlays.push(drawActivityBadge(count));
    if (entry?.libAppStatus && hasRoomForIcon(entry)) overlays.push(drawStatusIcon(entry.libAppStatus));
    const breakpoint = breakpoints.find((each) => each.type === "activity" && each.actId === resourceId);
    if (breakpoint)
      overlays.push(drawBreakpointMarker(breakpointColour(breakpoint, breakpoint === breakpoints[hitIndex])));
    return overlays;
  }

  #decorate(layer: Map<string, () => void>, resourceId: string, overlays: readonly Overlay[]): void {
    layer.get(resourceId)?.();
    if (overlays.length === 0) layer.delete(resourceId);
    else layer.set(resourceId, this.#modeler.decorateShape(resourceId, combine(overlays)));
  }
}

const hasRoomForIcon = (entry: DebugActivity): boolean =>
  !isBoundaryEvent(entry) && !/^(Start|End)NoneEvent$/.test(entry.stencil.id);
