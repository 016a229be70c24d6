import { styled } from "@mui/material";
import { LockSimpleIcon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";
import { LoadStatus } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { editRefusal } from "./edit-refusal.ts";
import { ObjectFacts } from "./object-facts.tsx";
import { PropertiesForm } from "./properties-form.tsx";
import { useWholeObject } from "./use-whole-object.ts";

const Padded = styled("div")(({ theme }) => ({
  padding: "14px 16px",
  "& > p": {
    display: "flex",
    gap: 8,
    margin: "0 0 10px",
    padding: "9px 14px",
    borderRadius: tokens.radius.panel,
    background: theme.vars.palette.warnSoft,
  },
  "& > p svg": { flex: "none", marginTop: 1, color: theme.vars.palette.warn },
}));

/** The properties of an object: to read, and in a wide panel to change. */
export default function Properties({ object: row, wide }: DetailsTabProps) {
  const whole = useWholeObject(row);
  const object = whole.data ?? row;
  const status = <LoadStatus load={whole} name="properties" />;
  if (!wide)
    return (
      <>
        {status}
        <ObjectFacts object={object} />
      </>
    );
  const refusal = editRefusal(object);
  if (refusal === undefined) {
    // A form on the list row would show missing values as empty.
    if (!whole.data)
      return (
        <Padded>
          <LoadStatus load={whole} name="properties" skeleton />
        </Padded>
      );
    return <PropertiesForm object={object} onSaved={whole.set} />;
  }
  return (
    <Padded>
      <p role="status">
        <LockSimpleIcon size={18} weight="fill" />
        This {object.category} can't be changed now: {refusal}.
      </p>
      {status}
      <ObjectFacts object={object} />
    </Padded>
  );
}
