/*
 * Presents the issues of a model in a table, whether they have to be fetched or are known already.
 * `ValidationDialog` requests them, leaves waiting and failure to `LoadStatus`, and passes the
 * rows on once they have arrived; `IssuesDialog` passes its rows on directly. Both end in
 * `IssueList`, which tells issues that aren't known yet from an empty list, so a running or failed
 * check never reads as a model without issues.
 */
import { classNames } from "#base/class-names";
import { modelerClass } from "../class-names.ts";
import { Dialog } from "../controls/dialog.tsx";
import { useLoad } from "../use-load.ts";
import { LoadStatus } from "./load-status.tsx";
import { type BodyReader, type Endpoint, postModel } from "./model-services.ts";

export interface IssueRow {
  readonly name: string;
  readonly description: string;
  readonly isWarning: boolean;
}

/**
 * `loading` is the accessible name of the placeholder, not visible text. `failed` is followed by
 * the reason and a retry button.
 */
export interface ValidationTexts {
  readonly title: string;
  readonly noIssues: string;
  readonly loading: string;
  readonly failed: string;
}

interface CommonProps<Row> {
  readonly texts: ValidationTexts;
  /** Shows the table's header also while there are no issues to list. */
  readonly hasEmptyTable?: boolean;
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
  /**
   * An empty list means that the model has no issues; `undefined` makes the validation fail.
   */
  readonly readAnswer: BodyReader<readonly Row[]>;
}

/** Sends a model to a validation service and lists the issues found. */
export function ValidationDialog<Row extends IssueRow>(props: ValidationProps<Row>) {
  const { model, endpoint, readAnswer, texts, onClose } = props;
  // The model is the only dependency, so a new `endpoint` or `readAnswer` function on each render
  // doesn't call for another request.
  const validation = useLoad(
    (signal) => postModel(endpoint, { modelType: "json", modelContent: model }, readAnswer, signal),
    [model],
  );
  return (
    <Dialog title={texts.title} className="validate-process" onClose={onClose}>
      <LoadStatus load={validation} loadingText={texts.loading} failedText={texts.failed} />
      <IssueList {...props} issues={validation.status === "ready" ? validation.data : undefined} />
    </Dialog>
  );
}

/** Lists issues that are already known, without a request. */
export const IssuesDialog = <Row extends IssueRow>(props: IssuesProps<Row>) => (
  <Dialog title={props.texts.title} className="validate-process" onClose={props.onClose}>
    <IssueList {...props} />
  </Dialog>
);

/** `issues` is undefined while they aren't known. */
const IssueList = <Row extends IssueRow>({
  issues,
  ...props
}: CommonProps<Row> & { readonly issues: readonly Row[] | undefined }) => (
  <>
    {issues?.length === 0 && <p className="no-issues">{props.texts.noIssues}</p>}
    {(props.hasEmptyTable || Boolean(issues?.length)) && <IssueTable {...props} issues={issues ?? []} />}
  </>
);

/**
 * The click handler sits on the row, and a click on the name's button bubbles up to it, so
 * `onSelect` runs once either way. The button makes the row reachable by keyboard; giving it a
 * handler too would select twice.
 */
function IssueTable<Row extends IssueRow>({ issues, onSelect }: IssuesProps<Row>) {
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
            <td className={modelerClass("grid-cell")}>
              {onSelect ? <button type="button">{issue.name}</button> : issue.name}
            </td>
            <td className={modelerClass("grid-cell")} title={issue.description}>
              {issue.description}
            </td>
            <td>
              <span
                className={classNames(
                  modelerClass("status"),
                  modelerClass(issue.isWarning ? "warning" : "critical"),
                )}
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
