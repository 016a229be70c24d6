import { type Point, spanning } from "../page/coordinates.ts";
import type { ZROCROverlayComponent } from "./ocr-overlay.ts";
import { pickInBand } from "./picking.ts";

/** A mouse, pen or touch event of the main button. */
export interface PointerRecord {
  type: "mousedown" | "mousemove" | "mouseup" | "mouseleave";
  /** In the window. */
  pointer: Point;
  /** In image coordinates. */
  point: Point;
  shiftKey?: boolean;
  altKey?: boolean;
}

/** Pixels of movement before a press becomes a rubber band. */
const dragThreshold = 3;

/** Picks a word by a click, and characters by a rubber band. Shift collects several pieces. */
export class PointerPicking {
  #press: (PointerRecord & { isDrag: boolean }) | undefined;

  constructor(private readonly overlay: ZROCROverlayComponent) {}

  processMouseEvents(record: PointerRecord): void {
    const { editMode, contextMenu } = this.overlay.state;
    if (editMode) return;
    if (record.type === "mousedown" && contextMenu) this.overlay.closeContextMenu();
    else if (record.type === "mousedown") this.#start(record);
    else if (contextMenu) return;
    else if (record.type === "mousemove") this.#move(record);
    else if (record.type === "mouseup") this.#release(record);
    else this.cancel();
  }

  /** With on-image navigation, Alt and the wheel step through the fields. True when it took the event. */
  onMouseWheel(record: Omit<PointerRecord, "type">, deltaY: number): boolean {
    const { overlay } = this;
    if (!record.altKey || !overlay.controls.imageNavigate) return false;
    if (overlay.selected && !overlay.state.editMode) {
      if (overlay.controls.state.navigationMode !== "None")
        overlay.stepField(deltaY > 0 ? "next" : "previous");
      overlay.preview(overlay.candidateAt(record.point), record.pointer);
    }
    return true;
  }

  cancel(): void {
    this.#press = undefined;
    this.overlay.clearPreview();
  }

  #start(record: PointerRecord): void {
    this.#press = this.overlay.selected?.canPick ? { ...record, isDrag: false } : undefined;
    if (!record.shiftKey) this.overlay.forgetCollected();
  }

  #move({ pointer, point, altKey }: PointerRecord): void {
    const { overlay } = this;
    const press = this.#press;
    if (press)
      press.isDrag ||= Math.hypot(pointer.x - press.pointer.x, pointer.y - press.pointer.y) > dragThreshold;
    if (press?.isDrag) {
      const band = spanning(press.point, point);
      overlay.preview(overlay.candidateOf(pickInBand(overlay.words, band)), pointer, band);
    } else if (press || altKey || !overlay.controls.imageNavigate || !overlay.selectAt(point)) {
      overlay.preview(overlay.candidateAt(point), pointer);
    }
  }

  #release({ point, shiftKey }: PointerRecord): void {
    const { overlay } = this;
    const press = this.#press;
    if (!press) return;
    this.cancel();
    const clicked = press.isDrag ? undefined : overlay.candidateAt(press.point);
    // Just inside the word, so that the band doesn't touch its neighbors.
    const band = clicked ? shrunk(clicked.ocrRect) : spanning(press.point, point);
    const picked = pickInBand(overlay.words, band);
    if (shiftKey) return void overlay.collect(picked);
    const candidate = clicked ?? overlay.candidateOf(picked);
    if (!candidate) return;
    if (overlay.take(candidate)) overlay.writer.navigate(false);
    else overlay.preview(candidate);
  }
}

const shrunk = ({ left, top, right, bottom, height }: ReturnType<typeof spanning>) =>
  spanning({ x: left + 0.5, y: top + height / 3 }, { x: right - 0.5, y: bottom - height / 3 });
