import { mapResult } from "#base/result";
import { Choice, FormDialog, LoadedChoice, StackedRow, TextInput, useForm, useLoad } from "#shell/widgets";
import type { FieldKind, QueryField } from "./headless-query.ts";
import { loadCatalog } from "./requests.ts";

const aggregations = ["count", "sum", "avg", "min", "max"].map((val) => ({ val, label: val }));

const fields = {
  columnName: { label: "Column", required: true },
  displayName: { label: "Display name" },
  aggregation: { label: "Aggregation" },
};

interface FieldDialogProps {
  kind: FieldKind;
  /** The data model whose columns are offered. */
  path: string;
  onAdd(field: QueryField): void;
  onClose(): void;
}

/** Picks a column of a query's data model, to add it to the query. */
export function FieldDialog({ kind, path, onAdd, onClose }: FieldDialogProps) {
  const form = useForm(
    { columnName: "", displayName: "", aggregation: kind === "measure" ? "count" : "" },
    fields,
  );
  const columns = useLoad(path, async (signal) =>
    mapResult(await loadCatalog("datamodels", signal), (models) =>
      (models.find((model) => model.path === path)?.columns ?? []).map((val) => ({ val, label: val })),
    ),
  );
  return (
    <FormDialog
      form={form}
      title={`Add ${kind}`}
      verb="Add"
      width="small"
      onSave={async (field, dialog) => dialog.close(() => onAdd(field))}
      onClose={onClose}
    >
      <StackedRow form={form} name="columnName">
        {(field) => (
          <LoadedChoice
            {...field}
            load={columns}
            placeholder={
              columns.data?.length === 0 ? "The query has no known data source" : "Choose a column"
            }
          />
        )}
      </StackedRow>
      {kind === "measure" && (
        <StackedRow form={form} name="aggregation">
          {(field) => <Choice {...field} choices={aggregations} />}
        </StackedRow>
      )}
      <StackedRow form={form} name="displayName">
        {(field) => <TextInput {...field} />}
      </StackedRow>
    </FormDialog>
  );
}
