/*
 * Puts a textarea over a text markup while its text is edited. The markup is the single source of
 * the text and style: typing dispatches a markup refitted by `fitText`, and the changed markup
 * comes back as a prop. Escape ends the editing by clearing the editor state, not by undoing what
 * was typed.
 */
import { useLayoutEffect, useRef } from "react";
import { compose, identity, type Matrix, scaling, toTransform, translation } from "#base/matrix";
import { directionOf } from "#viewer/services";
import { useDispatch, useIntl } from "#viewer/ui";
import { boxAround, sizeOf } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { fitText, fontFamilyOf, fontSizeOf } from "../model/text-layout.ts";
import { splitColor } from "../render/paint.ts";
import { updateMarkups } from "../state/markups.ts";
import { clearSelectionTextEditor } from "../state/selection.ts";

/** Lies exactly on a text box. Each keystroke changes the markup. */
export function TextEditor({ markup, worldToDeviceMatrix }: { markup: Markup; worldToDeviceMatrix: Matrix }) {
  const dispatch = useDispatch();
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once per mount and puts the caret behind the existing text. On unmount the focus goes to
  // the nearest focusable ancestor, but only if the editor still has it, so a control that the
  // user has clicked keeps its focus.
  useLayoutEffect(() => {
    const element = field.current;
    element?.focus({ preventScroll: true });
    element?.setSelectionRange(element.textLength, element.textLength);
    return () => {
      if (element?.matches(":focus"))
        element.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
    };
  }, []);
  const box = boxAround(markup.points ?? []);
  // Applied from the last matrix to the first. The textarea's y axis points down and the markup's
  // up, so y is flipped and the origin moved to the box's upper left corner. For a box from (10,
  // 20) to (110, 60), the editor's (0, 0) lands on (10, 60) and its (100, 40) on (110, 20).
  const placement = compose(
    worldToDeviceMatrix,
    markup.matrix ?? identity,
    translation(box.ll.x, box.ur.y),
    scaling(1, -1),
  );
  return (
    <textarea
      ref={field}
      className="qv-ny-markup-text-editor"
      dir={directionOf(markup.text ?? "")}
      aria-label={useIntl().formatMessage("tool.text")}
      value={markup.text ?? ""}
      style={{
        ...sizeOf(box),
        transform: toTransform(placement),
        color: splitColor(markup.foregroundColor ?? "#000000").color,
        fontFamily: fontFamilyOf(markup.font),
        fontSize: fontSizeOf(markup),
        fontStyle: markup.italic ? "italic" : "normal",
        fontWeight: markup.bold ? 800 : 400,
        textDecoration: markup.underline ? "underline" : "none",
      }}
      onChange={({ target }) => dispatch(updateMarkups([fitText(markup, target.value)]))}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        dispatch(clearSelectionTextEditor());
      }}
    />
  );
}
