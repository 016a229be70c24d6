/*
 * A dialog creates or edits a policy or a hold. It shows the rule it was given at once, loads the
 * stored one over it, and on saving hands `saveRule` both the values that the form began with and
 * the edited ones, so that an edit can be told from what was there. An empty `id` marks a new rule
 * throughout.
 */
import type { ReactNode } from "react";
import { success } from "#base/result";
import {
  DateField,
  type DialogWidth,
  type Form,
  FormDialog,
  type FormFields,
  LinesInput,
  type RunningDialog,
  requiredText,
  StackedRow,
  SwitchInput,
  TextInput,
  useForm,
  useLoad,
} from "#shell/widgets";
import { type Rule, type RuleKind, readStoredRule, saveRule } from "./rules.ts";

/**
 * `saveRule` gets this table too and passes it to `saveChanges` for an edit, so it serves more
 * than labels and checks.
 */
const fields: FormFields<Rule> = {
  title: requiredText("Title"),
  mandate: { label: "Mandate" },
  description: { label: "Description" },
  scopeNotes: { label: "Scope" },
  enabled: { label: "Enabled" },
  disabledDate: { label: "Disabled from" },
  suspendDate: { label: "Suspended on" },
  suspendComment: { label: "Reason for the suspension" },
  delayEnforcement: {
    label: "Delay enforcement",
    // An empty text passes as well, and `policyKind.body` turns it into 0, since `Number("")` is
    // 0. "30" passes, while "-1" and "1.5" are refused.
    check: (days) => (/^\d*$/.test(days.trim()) ? undefined : "Enter a whole number of days."),
  },
  phases: { label: "Phases" },
};

interface RuleDialogProps {
  kind: RuleKind;
  rule: Rule;
  width?: DialogWidth;
  onCreated?(title: string): void;
  onClose(): void;
  /** The fields that only this kind has. */
  children?(form: Form<Rule>): ReactNode;
}

/** Creates or edits a policy or a hold. */
export function RuleDialog({ kind, rule, width, onCreated, onClose, children }: RuleDialogProps) {
  const isNew = rule.id === "";
  // The list may be old, so the form goes on to what is stored now.
  const stored = useLoad(rule.id, async (signal) =>
    isNew ? success(rule) : readStoredRule(kind, rule.id, { signal, quiet: true }),
  );
  // `data` is missing until the load ends and null when the rule is gone from the service; in both
  // cases the form keeps the rule from the list.
  const form = useForm(stored.data ?? rule, fields);
  const save = (values: Rule, { signal, closeIf }: RunningDialog) =>
    closeIf(saveRule(kind, form.began, values, fields, signal), () => isNew && onCreated?.(values.title));
  return (
    <FormDialog
      form={form}
      width={width}
      title={isNew ? `Create ${kind.names.one}` : `Edit ${rule.title}`}
      verb={isNew ? "Create" : "Save"}
      onSave={save}
      onClose={onClose}
    >
      <StackedRow form={form} name="title">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      {(["description", "mandate", "scopeNotes"] as const).map((name) => (
        <StackedRow key={name} form={form} name={name}>
          {(field) => <LinesInput {...field} />}
        </StackedRow>
      ))}
      <StackedRow form={form} name="suspendDate">
        {(field) => <DateField {...field} withTime />}
      </StackedRow>
      <StackedRow form={form} name="suspendComment">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="enabled">
        {(field) => <SwitchInput {...field} />}
      </StackedRow>
      {!form.values.enabled && (
        <StackedRow form={form} name="disabledDate">
          {(field) => <DateField {...field} withTime />}
        </StackedRow>
      )}
      {children?.(form)}
    </FormDialog>
  );
}
