/*
 * Shows two details panels side by side: one with an editable form, one whose five tabs all list
 * the same read-only facts. `useForm` combines the fixed `estimate` with the labels and checks in
 * `fields`. Each `FormRow` takes that form and a field name and hands its render function the
 * props for the input, while `SaveBar` works on the same form. Saving reports success without
 * storing anything, and the close handlers do nothing.
 */
import { Box, Button } from "@mui/material";
import {
  ArrowsClockwiseIcon,
  FilePdfIcon,
  LockSimpleIcon,
  LockSimpleOpenIcon,
  PencilSimpleIcon,
} from "@phosphor-icons/react";
import { formatDateTimes, formatDay, formatUtcTime } from "#base/date";
import {
  DateField,
  DetailsPanel,
  divider,
  type FormFields,
  FormRow,
  NameValueRow,
  SaveBar,
  SwitchInput,
  Tag,
  TextInput,
  useForm,
} from "../index.ts";

/**
 * Apart from `total_loss` every value is text, amounts and dates included, since the text and date
 * inputs are bound to these fields directly. The field names also appear as `systemName` in the
 * rows.
 */
interface Estimate {
  name: string;
  description: string;
  net_amount: string;
  mileage: string;
  /**
   * A calendar day without a time, while `inspected_at` is a moment in UTC. That is why the rows
   * format them differently and only the latter has `withTime`.
   */
  valid_until: string;
  inspected_at: string;
  total_loss: boolean;
}

const estimate: Estimate = {
  name: "Repair estimate Brandt.pdf",
  description: "",
  net_amount: "4,862.40",
  mileage: "82140",
  valid_until: "2025-07-31",
  inspected_at: "2025-06-11T08:30:00.000Z",
  total_loss: false,
};

/**
 * A `check` returns the message for a bad value, or undefined if the value will do. Fields without
 * one set no condition here.
 */
const fields: FormFields<Estimate> = {
  name: { label: "Name", check: (name) => (name === "" ? "Enter a name." : undefined) },
  description: { label: "Description" },
  net_amount: { label: "Net amount" },
  mileage: {
    label: "Mileage in km",
    // At least one digit and nothing else: "82140" passes, while "82,140", "-5", "82140.5" and an
    // empty field get the message. Leading zeros pass too.
    check: (mileage) => (/^\d+$/.test(mileage) ? undefined : "Enter a whole number, such as 82500."),
  },
  valid_until: { label: "Valid until" },
  inspected_at: { label: "Inspected" },
  total_loss: { label: "Total loss" },
};

const locked = (
  <Tag tone="warn">
    <LockSimpleIcon size={14} /> Locked by you
  </Tag>
);

/**
 * An entry with one element, such as `[divider]`, leaves the value undefined. `Facts` uses the
 * first element as the React key, so names must differ, and a second divider would repeat a key.
 */
const facts: [string, string?][] = [
  ["Category", "file"],
  ["Type", "nw_estimate"],
  [divider],
  ["Created by", "a.okafor@nw.example"],
  ["Created", "11 Jun 2025, 4:08 pm"],
];

const Facts = () =>
  facts.map(([name, value]) => <NameValueRow key={name} inName={name} inValue={value} inMinWidth={92} />);

function EstimateForm() {
  // Both arguments are module constants, so the form gets the same objects on every render. The
  // help text of `inspected_at` reads `form.values`, not `estimate`, so it goes by what the form
  // holds.
  const form = useForm(estimate, fields);
  return (
    <DetailsPanel
      wide
      icon={FilePdfIcon}
      title={estimate.name}
      tag={locked}
      onClose={() => {}}
      tabs={[
        {
          label: "Properties",
          content: (
            <>
              <FormRow form={form} name="name" systemName="name">
                {(field) => <TextInput {...field} />}
              </FormRow>
              <FormRow form={form} name="description" systemName="description">
                {(field) => <TextInput {...field} />}
              </FormRow>
              <FormRow form={form} name="net_amount" systemName="net_amount">
                {(field) => <TextInput {...field} unit="EUR" />}
              </FormRow>
              <FormRow form={form} name="mileage" systemName="mileage">
                {(field) => <TextInput {...field} />}
              </FormRow>
              <FormRow form={form} name="valid_until" systemName="valid_until" format={formatDay}>
                {(field) => <DateField {...field} />}
              </FormRow>
              <FormRow
                form={form}
                name="inspected_at"
                systemName="inspected_at"
                format={(inspected) => formatDateTimes(inspected, false)}
                help={`Your time. Stored as ${formatUtcTime(form.values.inspected_at)}.`}
              >
                {(field) => <DateField {...field} withTime />}
              </FormRow>
              <FormRow form={form} name="total_loss" systemName="total_loss">
                {(field) => <SwitchInput {...field} />}
              </FormRow>
            </>
          ),
        },
        { label: "Versions", content: null },
      ]}
      foot={<SaveBar form={form} onSave={async () => true} />}
    />
  );
}

/** The details of an object, as facts and as a form. */
export const Properties = () => (
  <Box sx={{ display: "flex", gap: 4, height: 620 }}>
    <EstimateForm />
    <DetailsPanel
      icon={FilePdfIcon}
      title="Repair estimate Brandt.pdf"
      onClose={() => {}}
      actions={
        <>
          <Button startIcon={<PencilSimpleIcon size={16} />}>Edit</Button>
          <Button startIcon={<LockSimpleOpenIcon size={16} />}>Unlock</Button>
          <Button startIcon={<ArrowsClockwiseIcon size={16} />}>Reindex</Button>
        </>
      }
      tabs={["Properties", "Versions", "Renditions", "Relations", "Policies"].map((label) => ({
        label,
        content: <Facts />,
      }))}
    />
  </Box>
);
