import { classNames } from "#base/class-names";
import type { AbstractShape } from "#diagram/shapes";
import { useEditor, useModeler } from "../modeler-context.ts";
import { labelOf } from "../shape-label.ts";
import { StencilIcon } from "./stencil-icon.tsx";

/** A tree of the diagram and its containers. A click selects one and scrolls to it. */
export function ProcessNavigator() {
  const { kind } = useModeler();
  const editor = useEditor();
  return (
    <section
      id="process-navigator-container"
      className="process-navigator-container qv-process-navigator paletteSectionFooter"
      aria-label={`${kind.subject} navigator`}
    >
      <h2 className="process-navigator-header qv-navigator-label">{kind.subject} navigator</h2>
      <ul className="process-navigator-body process-navigator-container-list qv-navigator">
        {editor && <Item shape={editor.diagram.canvas} />}
      </ul>
    </section>
  );
}

function Item({ shape }: { shape: AbstractShape }) {
  const modeler = useModeler();
  const editor = useEditor();
  if (!editor) return null;
  const { diagram, selection } = editor;
  const { rules } = diagram;
  const isCanvas = shape === diagram.canvas;
  const isCurrent = isCanvas ? selection.length === 0 : selection.length === 1 && selection[0] === shape;
  const containers = shape.children.filter(
    ({ stencil }) => stencil.type === "node" && rules.isContainer(stencil),
  );
  return (
    <li className={isCanvas ? "menuitem" : "menu-child-item"}>
      <button
        type="button"
        className={classNames("process-treeview-list-item", isCurrent && "current-process")}
        aria-current={isCurrent}
        onClick={() => (isCanvas ? editor.setSelection([]) : modeler.navigateTo(shape.resourceId))}
      >
        <StencilIcon name={shape.stencil.icon} className="sub_process_child_icon" />
        <span
          className={
            isCanvas
              ? "process-navigator-process-title qv-process-name"
              : "sub_process_child_title subprocess-elipses"
          }
          title={labelOf(shape)}
        >
          {labelOf(shape)}
        </span>
      </button>
      {containers.length > 0 && (
        <ul className="process-treeview-list">
          {containers.map((child) => (
            <Item key={child.resourceId} shape={child} />
          ))}
        </ul>
      )}
    </li>
  );
}
