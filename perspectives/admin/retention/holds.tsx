import { HandPalmIcon } from "@phosphor-icons/react";
import { RuleDialog } from "./rule-form.tsx";
import { createRuleList, type RuleDialogProps, RuleScreen } from "./rule-screen.tsx";
import { holdKind } from "./rules.ts";

const HoldDialog = (props: RuleDialogProps) => <RuleDialog {...props} kind={holdKind} />;

const list = createRuleList(holdKind, "hold", HoldDialog);

/** The holds, which keep objects until they are lifted. */
export default function Holds() {
  return <RuleScreen kind={holdKind} icon={HandPalmIcon} list={list} Form={HoldDialog} />;
}
