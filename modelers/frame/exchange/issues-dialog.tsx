/*
 * Shows the problems of a model as a table in a dialog, either from a list that the caller already
 * has or from a fresh run of the validation service. Both ways share one frame and one table.
 * While the service works, or after it has failed, a status panel takes the table's place.
 * Choosing a row closes the dialog and moves the modeler to the shape concerned.
 */
import { useState } from "react";
import { Dialog } from "../controls/dialog.tsx";
import { labelOf } from "../shape-label.ts";
import { useModeler } from "../view/modeler-context.ts";
import { type ModelEnvelope, validate } from "./model-services.ts";
import { ServiceState } from "./service-state.tsx";
import { useAnswer } from "./use-answer.ts";
import { describeInModel, type Issue } from "./validation-issue.ts";

/** Lists problems that are known already. */
export const IssuesDialog = ({ issues }: { readonly issues: readonly Issue[] }) => (
  <IssuesFrame>
    <Issues issues={issues} />
  </IssuesFrame>
);

/** Has the model checked, and lists what is found. */
export function ValidationDialog() {
  const modeler = useModeler();
  // `useAnswer` asks again whenever the question is another object, so the envelope is built once
  // and kept in state. Built inline, it would abort and resend the request on every render. A
  // retry therefore sends the model as it was when the dialog opened.
  const [question] = useState(
    (): ModelEnvelope => ({ modelType: "json", modelContent: modeler.toJson() ?? {} }),
  );
  const { outcome, retry } = useAnswer(validate, question);
  return (
    <IssuesFrame>
      {outcome && outcome.problem === undefined ? (
        <Issues issues={outcome.value} />
      ) : (
        <ServiceState task="checked" problem={outcome?.problem} onRetry={retry} />
      )}
    </IssuesFrame>
  );
}

function IssuesFrame({ children }: { readonly children: React.ReactNode }) {
  const modeler = useModeler();
  return (
    <Dialog title="Problems in the model" onClose={() => modeler.closeDialog()}>
      {children}
    </Dialog>
  );
}

/** A row leads to its shape. */
function Issues({ issues }: { readonly issues: readonly Issue[] }) {
  const modeler = useModeler();
  // The button in a row has no handler of its own: its click, also one made with the keyboard,
  // bubbles up to the row, which calls this.
  const follow = ({ shapeId }: Issue) => {
    modeler.closeDialog();
    modeler.navigateTo(shapeId);
  };
  // An issue without a name gets the label of its shape, and one whose id matches no shape gets
  // the subject of the modeler's kind.
  const nameOf = ({ shapeId, name }: Issue) => {
    const shape = modeler.editor?.diagram.shapes.find(shapeId);
    return name || (shape ? labelOf(shape) : modeler.kind.subject);
  };
  if (issues.length === 0) return <p className="no-issues">No problems were found.</p>;
  return (
    <table className="grid issues">
      <thead>
        <tr>
          <th>Name</th>
          <th>Description</th>
          <th>Critical</th>
        </tr>
      </thead>
      <tbody>
        {issues.map((issue, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows of an open dialog never change
          <tr key={index} onClick={() => follow(issue)}>
            <td>
              <button type="button">{nameOf(issue)}</button>
            </td>
            <td>{describeInModel(issue)}</td>
            <td>
              <span
                className={`workflow-status ${issue.isWarning ? "workflow-warning" : "workflow-critical"}`}
              >
                {issue.isWarning ? "Warning" : "Critical"}
              </span>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
