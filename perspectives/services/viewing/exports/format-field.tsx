/*
 * Offers the export formats as a labelled choice, whose value the parent holds; the cast relies on
 * `formatChoices` listing nothing but export formats.
 */
import type { ExportFormat } from "#content/publications";
import { Choice, StackedField } from "#shell/widgets";
import { formatChoices } from "./export-names.ts";

export function FormatField({
  value,
  onChange,
}: {
  value: ExportFormat;
  onChange(format: ExportFormat): void;
}) {
  return (
    <StackedField label="Format">
      {(field) => (
        <Choice
          {...field}
          choices={formatChoices}
          value={value}
          onChange={(val) => onChange(val as ExportFormat)}
        />
      )}
    </StackedField>
  );
}
