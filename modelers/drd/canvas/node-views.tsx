import { Handle, type NodeProps, NodeResizeControl, Position } from "@xyflow/react";
import { memo, useEffect, useRef } from "react";
import { classNames } from "#base/class-names";
import { useEditor, useEditorState } from "../editor.ts";
import { type Box, sections } from "../model/drd-json.ts";
import { type Corner, minSectionSize } from "../model/resize.ts";
import { captions, type FlowNode } from "./flow-records.ts";

/** A decision. */
export const CustomNode = memo(
  ({ id, data: { label } }: NodeProps<FlowNode>) => {
    const isEdited = useEditorState(({ editedId }) => editedId === id);
    const isBlank = useEditorState(
      ({ nodes }) => !label && !nodes.find((node) => node.id === id)?.resourceId,
    );
    const labelBox = useFocusRequest(id);
    return (
      <>
        {/* The library draws an edge only between nodes that have handles. They can't be seen or grabbed. */}
        <Handle id="a" type="source" position={Position.Top} isConnectable={false} />
        <Handle id="b" type="target" position={Position.Bottom} isConnectable={false} />
        <i className="qv-icons qv-icon-table_icon_blue qv-table_icon_blue" aria-hidden="true" />
        <div ref={labelBox} className="node_parent">
          <div className={classNames("node_label", isBlank && "canvas-hint")} title={label}>
            {isBlank ? "Choose its table in Properties" : label}
          </div>
        </div>
        {isEdited && <LabelEditor id={id} label={label} />}
      </>
    );
  },
  (last, next) => last.data.label === next.data.label,
);

/**
 * Leaving it commits the text. No key does: Enter starts a new line. One at the end, which nobody sees, would keep
 * expressions from finding the decision by its name.
 */
function LabelEditor({ id, label }: { readonly id: string; readonly label: string }) {
  const editor = useEditor();
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    field.current?.focus({ preventScroll: true });
    field.current?.select();
  }, []);
  return (
    <textarea
      ref={field}
      className="edit_textArea nodrag nowheel"
      aria-label="Label"
      maxLength={255}
      defaultValue={label}
      onBlur={({ target }) => editor.commitLabel(id, target.value.trimEnd())}
      onKeyDown={(event) => {
        if (event.key !== "Tab") return;
        event.preventDefault();
        editor.setView({ focusRequest: { id } });
      }}
    />
  );
}

/** The last corner of each section is the one that the arrow keys move. */
export const cornersOf: Readonly<Record<string, readonly Corner[]>> = {
  [sections.output.id]: ["top-left", "top-right"],
  [sections.encapsulated.id]: ["bottom-left", "bottom-right"],
};

const hints: Readonly<Record<string, string>> = {
  [sections.output.id]: "Output decisions, whose results the diagram gives. Drag a decision table here.",
  [sections.encapsulated.id]: "Input decisions, whose results those above use. Drag a decision table here.",
};

/** A section, with its resize corners while it is selected. */
export function ParentCustomNode({ id, selected }: NodeProps<FlowNode>) {
  const isDropTarget = useEditorState(({ dropTargetId }) => dropTargetId === id);
  const caption = useFocusRequest(id);
  const isEmpty = useEditorState(({ nodes }) => !nodes.some(({ parent }) => parent === id));
  const wasResized = useEditorState(({ resizedIds }) => resizedIds.includes(id));
  return (
    id in captions && (
      <>
        <div
          ref={caption}
          className={classNames("update_display", id, isDropTarget && "display", wasResized && "borderNone")}
        >
          {captions[id]}
        </div>
        {isEmpty && <p className="canvas-hint">{hints[id]}</p>}
        {cornersOf[id]?.map((corner) => (
          <ResizeCorner key={corner} sectionId={id} corner={corner} isShown={selected} />
        ))}
      </>
    )
  );
}

/** Focuses the node when the editor asks for that. The result is the ref for a child of the node's element. */
function useFocusRequest(id: string) {
  const request = useEditorState(({ focusRequest }) => focusRequest?.id === id && focusRequest);
  const child = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (request) child.current?.parentElement?.focus({ preventScroll: true });
  }, [request]);
  return child;
}

/** It stays mounted while hidden, because a resize deselects its section with the first step. */
const ResizeCorner = memo((props: { sectionId: string; corner: Corner; isShown: boolean }) => {
  const { sectionId, corner, isShown } = props;
  const editor = useEditor();
  const start = useRef<Box>(undefined);
  return (
    <NodeResizeControl
      position={corner}
      className={isShown ? "" : "displayNone"}
      minWidth={minSectionSize.width}
      minHeight={minSectionSize.height}
      onResizeStart={(_event, box) => {
        start.current = box;
        editor.onResizeStart(sectionId);
      }}
      onResize={(_event, proposal) => start.current && editor.onResizeEnd(corner, start.current, proposal)}
    />
  );
});
