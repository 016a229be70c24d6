import { useState } from "react";
import { classNames } from "#base/class-names";
import { IconButton } from "#modelers/kit";
import { isRealDateTime } from "../model/value-rules.ts";

interface Props {
  /** The editor's text. While it isn't a date, the picker starts from today. */
  readonly value: string;
  /** Adds hours and minutes, in 24-hour form. */
  readonly hasTime: boolean;
  onChange(value: string): void;
  onDone(value: string): void;
}

const range = (length: number, first = 0) => Array.from({ length }, (_, index) => first + index);
const pad = (number: number, digits = 2) => String(number).padStart(digits, "0");
const isoDay = (date: Date) =>
  `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;

const monthNames = range(12).map((month) => new Date(2000, month).toLocaleString("en-US", { month: "long" }));
const dayNames = new Intl.DateTimeFormat("en-US", { dateStyle: "long" });
const weekdays = ["Su", "Mo", "Tu", "We", "Th", "Fr", "Sa"];

/** A calendar for the pointer. By keyboard, the date is typed into the cell's field. */
export function DatePicker({ value, hasTime, onChange, onDone }: Props) {
  const [typedDay = "", typedTime = ""] = value.split("T");
  const day = isRealDateTime(`${typedDay}T00:00:00`) ? typedDay : isoDay(new Date());
  const time = isRealDateTime(value) ? typedTime : "00:00:00";
  const [hours = "", minutes = "", seconds = ""] = time.split(":");
  // Browsing counts until another day is typed or picked.
  const [browsed, setBrowsed] = useState<{ from: string; month: Date }>();
  const shown = browsed?.from === day ? browsed.month : new Date(`${day.slice(0, 7)}-01T00:00`);
  const [year, month] = [shown.getFullYear(), shown.getMonth()];
  const browse = (toYear: number, toMonth: number) =>
    setBrowsed({ from: day, month: new Date(toYear, toMonth) });
  const dates = range(42, 1 - shown.getDay()).map((date) => new Date(year, month, date));
  return (
    <>
      <div className="calendar-row">
        <IconButton label="Previous month" icon="canvas_caret_left" onClick={() => browse(year, month - 1)} />
        <NumberSelect
          label="Month"
          value={month}
          options={range(12)}
          names={monthNames}
          onChange={(next) => browse(year, next)}
        />
        <NumberSelect
          label="Year"
          value={year}
          options={range(101, year - 50)}
          onChange={(next) => browse(next, month)}
        />
        <IconButton label="Next month" icon="canvas_caret_right" onClick={() => browse(year, month + 1)} />
      </div>
      <div className="calendar-days">
        {weekdays.map((name) => (
          <span key={name}>{name}</span>
        ))}
        {dates.map((date) => {
          const iso = isoDay(date);
          return (
            <button
              key={iso}
              type="button"
              className={classNames(date.getMonth() !== month && "other-month")}
              aria-label={dayNames.format(date)}
              aria-pressed={iso === day}
              onClick={() => (hasTime ? onChange(`${iso}T${time}`) : onDone(iso))}
            >
              {date.getDate()}
            </button>
          );
        })}
      </div>
      {hasTime && (
        <div className="calendar-row">
          <NumberSelect
            label="Hours"
            value={Number(hours)}
            options={range(24)}
            onChange={(next) => onChange(`${day}T${pad(next)}:${minutes}:${seconds}`)}
          />
          :
          <NumberSelect
            label="Minutes"
            value={Number(minutes)}
            options={range(60)}
            onChange={(next) => onChange(`${day}T${hours}:${pad(next)}:${seconds}`)}
          />
          <button type="button" className="btn btn-primary" onClick={() => onDone(`${day}T${time}`)}>
            Done
          </button>
        </div>
      )}
    </>
  );
}

interface SelectProps {
  readonly label: string;
  readonly value: number;
  readonly options: readonly number[];
  readonly names?: readonly string[];
  onChange(value: number): void;
}

const NumberSelect = ({ label, value, options, names, onChange }: SelectProps) => (
  <select aria-label={label} value={value} onChange={({ target }) => onChange(Number(target.value))}>
    {options.map((option) => (
      <option key={option} value={option}>
        {names?.[option] ?? pad(option)}
      </option>
    ))}
  </select>
);
