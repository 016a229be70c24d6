import { HourglassMediumIcon } from "@phosphor-icons/react";
import { Fragment } from "react";
import { divider, NameValueRow, NameValueRows, NumberInput, StackedRow } from "#shell/widgets";
import { PhaseEditor } from "./phase-editor.tsx";
import { eventText, searchRuleText } from "./phases.ts";
import { RuleDialog } from "./rule-form.tsx";
import { createRuleList, type RuleDialogProps, RuleScreen } from "./rule-screen.tsx";
import { policyKind, type Rule } from "./rules.ts";

const PolicyDialog = (props: RuleDialogProps) => (
  <RuleDialog {...props} kind={policyKind} width="large">
    {(form) => (
      <>
        <StackedRow form={form} name="delayEnforcement">
          {(field) => <NumberInput {...field} unit="days" />}
        </StackedRow>
        <PhaseEditor phases={form.values.phases} onChange={(phases) => form.set("phases", phases)} />
      </>
    )}
  </RuleDialog>
);

const list = createRuleList(policyKind, "retention", PolicyDialog);

const policyDetails = ({ delayEnforcement, phases }: Rule) => (
  <>
    <NameValueRows rows={[["Delay", `${delayEnforcement} ${delayEnforcement === "1" ? "day" : "days"}`]]} />
    {phases.map((phase, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a phase is known by its position.
      <Fragment key={index}>
        <NameValueRow inName={divider} />
        <NameValueRows
          rows={[
            ["Phase", index + 1],
            ["Base dates", phase.baseDate?.join(", ") ?? ""],
            ["Event trigger", eventText(phase)],
            ["Tagging", phase.taggingAttribute ?? ""],
            ["Search rules", phase.searchRules?.map(searchRuleText).join(", ") ?? ""],
          ]}
        />
      </Fragment>
    ))}
  </>
);

/** The retention policies, which say how long objects are kept. */
export default function Policies() {
  return (
    <RuleScreen
      kind={policyKind}
      icon={HourglassMediumIcon}
      list={list}
      Form={PolicyDialog}
      initial={{ phases: [{ baseDate: ["create_time"] }] }}
      details={policyDetails}
    />
  );
}
