import { Dialog } from "../controls/dialog.tsx";
import { useModeler } from "../view/modeler-context.ts";
import { describeIssue, type ValidationIssue } from "./validation-issue.ts";

/** Lists problems of the model. A row leads to its shape. */
export function IssuesDialog({ issues }: { issues: readonly ValidationIssue[] }) {
  const modeler = useModeler();
  const follow = ({ activityId }: ValidationIssue) => {
    modeler.closeDialog();
    if (activityId) modeler.navigateTo(activityId);
  };
  return (
    <Dialog title="Problems in the model" onClose={() => modeler.closeDialog()}>
      {issues.length === 0 ? (
        <p className="no-issues">No problems were found.</p>
      ) : (
        <table className="grid">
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
              <tr key={`${index} ${issue.activityId}`} onClick={() => follow(issue)}>
                <td>
                  <button type="button">{issue.activityName || issue.activityId || "Model"}</button>
                </td>
                <td>{describeIssue(issue)}</td>
                <td>
                  <span
                    className={`workflow-status ${issue.warning ? "workflow-warning" : "workflow-critical"}`}
                  >
                    {issue.warning ? "Warning" : "Critical"}
                  </span>
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
    </Dialog>
  );
}
