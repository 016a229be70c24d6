import { OutlinedInput, styled } from "@mui/material";
import { CalendarBlankIcon } from "@phosphor-icons/react";
import type { MouseEvent } from "react";
import { formatDateTimes, formatDay, isoTime, localTime } from "#base/date";
import type { FieldProps } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";

/** A native date input. Without the focus it shows the date in the app's format, or what there is of one. */
const Field = styled(OutlinedInput)(({ theme }) => ({
  position: "relative",
  "& .shown, & .calendar": { position: "absolute", pointerEvents: "none" },
  "& .shown": { left: 10, color: theme.vars.palette.ink },
  "& .calendar": { right: 10, color: theme.vars.palette.soft },
  "&:focus-within .shown": { display: "none" },
  "&:not(:focus-within) input:valid": { color: "transparent" },
  "&:not(:focus-within) input:invalid ~ fieldset": { borderColor: theme.vars.palette.failed },
  // The browser's own button lies under the icon.
  "& input::-webkit-calendar-picker-indicator": { opacity: 0, cursor: "pointer" },
  // In Firefox it lies beside the icon and can't be styled, so it is cut off, and the icon itself takes the click.
  "@supports not selector(::-webkit-calendar-picker-indicator)": {
    "& input": { clipPath: "inset(0 30px 0 0)" },
    "& .calendar": { pointerEvents: "auto", cursor: "pointer" },
  },
}));

/** A day is written as "2025-07-31", a moment as ISO 8601 text, none as "". */
interface DateFieldProps extends FieldProps<string> {
  withTime?: boolean;
}

/** Entry of a day, or of a moment in the user's time. */
export function DateField({
  value,
  onChange,
  withTime = false,
  dense,
  "aria-label": label,
  ...input
}: DateFieldProps) {
  return (
    <Field
      {...input}
      fullWidth
      sx={fieldStyle({ dense })}
      // Without an end, the browser takes six digits for the year.
      inputProps={{ "aria-label": label, max: withTime ? "9999-12-31T23:59" : "9999-12-31" }}
      type={withTime ? "datetime-local" : "date"}
      value={withTime ? localTime(value) : value}
      onChange={({ target }) => onChange(withTime ? isoTime(target.value) : target.value)}
      endAdornment={
        <>
          <span className="shown" aria-hidden>
            {withTime ? formatDateTimes(value, false) : formatDay(value)}
          </span>
          <CalendarBlankIcon className="calendar" size={16} onClick={openCalendar} />
        </>
      }
    />
  );
}

function openCalendar({ currentTarget }: MouseEvent<SVGSVGElement>): void {
  const input = currentTarget.parentElement?.querySelector("input");
  if (input?.matches(":read-write")) input.showPicker();
}
