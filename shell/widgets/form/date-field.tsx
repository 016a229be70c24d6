import { OutlinedInput, styled } from "@mui/material";
import { CalendarBlankIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import {
  datePattern,
  dayOf,
  formatTypedDate,
  isoTime,
  localTime,
  readTypedDate,
  withOwnTime,
} from "#base/date";
import type { FieldProps } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";
import { useTyped } from "./use-typed.ts";

const Field = styled(OutlinedInput)(({ theme }) => ({
  position: "relative",
  "& > input:first-of-type": { paddingRight: 30 },
  // The pattern helps whoever types; an empty field looks empty.
  "&:not(:focus-within) input::placeholder": { color: "transparent" },
  "&:not(:focus-within) input:invalid ~ fieldset": { borderColor: theme.vars.palette.failed },
  "& .calendar": { position: "absolute", right: 10, color: theme.vars.palette.soft, cursor: "pointer" },
  "& .picker": {
    position: "absolute",
    inset: 0,
    width: "100%",
    padding: 0,
    border: 0,
    opacity: 0,
    pointerEvents: "none",
  },
}));

/** A day is written as "2025-07-31", a moment as ISO 8601 text, none as "". */
interface DateFieldProps extends FieldProps<string> {
  withTime?: boolean;
  /** A day typed without a time is midnight in UTC, not in the user's zone. */
  utcDay?: boolean;
}

const example = { year: "2027", month: "12", day: "31", time: "14:30" };

/**
 * Entry of a day, or of a moment in the user's time. It is typed as text, since the browsers' own date fields skip the
 * separators: Chromium takes "1/12/2027" for 11 February, and "03/04/27" for a day in the year 27.
 */
export function DateField({
  value,
  onChange,
  onBlur,
  withTime = false,
  utcDay = false,
  dense,
  "aria-label": label,
  ...input
}: DateFieldProps) {
  const [typed, setTyped] = useTyped(value);
  const field = useRef<HTMLInputElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const read = (text: string) =>
    (utcDay && isoTime(readTypedDate(text, false))) || withOwnTime(readTypedDate(text, withTime));
  const isWrong = !!typed?.trim() && !read(typed);
  const isDay = !withTime || (utcDay && isoTime(value) === isoTime(dayOf(value)));
  // The calendar of a day without a time would show its midnight in UTC, which is the day before in America.
  const picksTime = withTime && !(isDay && value);
  useEffect(() => {
    field.current?.setCustomValidity(
      isWrong ? `Enter a date, such as ${datePattern(withTime, undefined, example)}.` : "",
    );
  }, [isWrong, withTime]);
  const openCalendar = () => {
    if (!field.current?.matches(":read-write")) return;
    field.current.focus();
    picker.current?.showPicker();
  };
  const press = (event: KeyboardEvent) => {
    if (event.key !== "ArrowDown" || !event.altKey) return;
    event.preventDefault();
    openCalendar();
  };
  return (
    <Field
      {...input}
      inputRef={field}
      fullWidth
      autoComplete="off"
      sx={fieldStyle({ dense })}
      placeholder={datePattern(withTime)}
      inputProps={{ "aria-label": label }}
      value={typed ?? formatTypedDate(isDay && withTime ? dayOf(value) : value, !isDay)}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(read(target.value));
      }}
      onKeyDown={press}
      onBlur={() => {
        if (!isWrong) setTyped(undefined);
        onBlur?.();
      }}
      endAdornment={
        <>
          <input
            ref={picker}
            className="picker"
            type={picksTime ? "datetime-local" : "date"}
            tabIndex={-1}
            aria-hidden
            value={picksTime ? localTime(value) : dayOf(value)}
            onChange={({ target }) => {
              setTyped(undefined);
              if (picksTime) onChange(withOwnTime(isoTime(target.value)));
              else onChange(withTime ? isoTime(target.value) : target.value);
            }}
          />
          <CalendarBlankIcon className="calendar" size={16} onClick={openCalendar} />
        </>
      }
    />
  );
}
