import { Dialog } from "../controls/dialog.tsx";
import { useLoad } from "../use-load.ts";
import { LoadStatus } from "./load-status.tsx";
import { type BodyReader, type Endpoint, postModel } from "./model-services.ts";

export interface IssueRow {
  readonly name: string;
  readonly description: string;
  readonly isWarning: boolean;
}

export interface ValidationTexts {
  readonly title: string;
  readonly noIssues: string;
  readonly loading: string;
  readonly failed: string;
}

interface CommonProps<Row> {
  readonly texts: ValidationTexts;
  /** Without it, rows can't be clicked. */
  onSelect?(row: Row): void;
  onClose(): void;
}

interface IssuesProps<Row> extends CommonProps<Row> {
  readonly issues: readonly Row[];
}

interface ValidationProps<Row> extends CommonProps<Row> {
  readonly model: object;
  readonly endpoint: Endpoint;
  readonly readAnswer: BodyReader<readonly Row[]>;
}

/** Sends a model to a validation service and lists the issues found. */
export function ValidationDialog<Row extends IssueRow>(props: ValidationProps<Row>) {
  const { model, endpoint, readAnswer, texts, onClose } = props;
  const validation = useLoad(
    (signal) => postModel(endpoint, { modelType: "json", modelContent: model }, readAnswer, signal),
    [model],
  );
  return (
    <Dialog title={texts.title} onClose={onClose}>
      <LoadStatus load={validation} loadingText={texts.loading} failedText={texts.failed} />
      {validation.status === "ready" && <IssueTable {...props} issues={validation.data} />}
    </Dialog>
  );
}

/** Lists issues that are already known, without a request. */
export const IssuesDialog = <Row extends IssueRow>(props: IssuesProps<Row>) => (
  <Dialog title={props.texts.title} onClose={props.onClose}>
    <IssueTable {...props} />
  </Dialog>
);

function IssueTable<Row extends IssueRow>({ issues, texts, onSelect }: IssuesProps<Row>) {
  if (issues.length === 0) return <p className="no-issues">{texts.noIssues}</p>;
  return (
    <table className="grid qv-ui-grid issues">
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
          <tr key={index} onClick={() => onSelect?.(issue)}>
            <td className="workflow-grid-cell">
              {onSelect ? <button type="button">{issue.name}</button> : issue.name}
            </td>
            <td className="workflow-grid-cell" title={issue.description}>
              {issue.description}
            </td>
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
