/*
 * Draws a range slider between a minus and a plus button, and a popover that couples this control
 * with a text input. The plain control holds no value: each change goes out through `onChange`,
 * and the caller must pass the new value back in. The popover is such a caller. It keeps the
 * number, the text on show and the last accepted text; slider moves, button clicks, Enter and
 * complete typed numbers go through one function that updates all three.
 */
import { useRef, useState } from "react";
import { serviceInjector } from "../base/config.ts";
import { LanguageService } from "../base/language-service.ts";
import { NumberParser } from "../base/number-parser.ts";
import { ZRElement } from "./zr-element.tsx";

export interface ZRSliderProps {
  elemId: string;
  value: number;
  minRange: number;
  maxRange: number;
  /** The slider's accessible name. */
  label?: string;
  onChange(value: number): void;
}

/** The buttons cross the range in about this many clicks. */
const buttonSteps = 40;

export function ZRSliderComponent({ elemId, value, minRange, maxRange, label, onChange }: ZRSliderProps) {
  const language = serviceInjector.get(LanguageService);
  // At least 1, so that the buttons still move over a narrow range: 0 to 10 gives 0.25, which
  // rounds to 0. From 25 to 400 it is 375 / 40 = 9.375, so 9.
  const step = Math.max(1, Math.round((maxRange - minRange) / buttonSteps));
  const button = (suffix: string, sign: string, textKey: string, change: number) => (
    <button
      type="button"
      id={`${elemId}-slider-button-${suffix}`}
      aria-label={language.get(textKey)}
      onClick={() => onChange(clamp(value + change, minRange, maxRange))}
    >
      {sign}
    </button>
  );
  return (
    <ZRElement tag="zr-slider">
      {button("minus", "-", "zrlib:slider.decrease", -step)}
      <input
        type="range"
        id={`${elemId}-slider-input`}
        aria-label={label}
        min={minRange}
        max={maxRange}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
      {button("plus", "+", "zrlib:slider.increase", step)}
    </ZRElement>
  );
}

export interface PopoverSliderData {
  name: string;
  slideValue: number;
  /** Shown after the number, such as "%". */
  postfix?: string;
  /** 0 to 100 by default. */
  minRange?: number;
  maxRange?: number;
}

export interface PopoverSliderProps {
  elemId: string;
  /** Read when the popover opens. */
  data: PopoverSliderData;
  /** While the user types, a value may still lie below `minRange`. */
  onChange(value: number): void;
  /** Enter in the input. The value lies within the range. */
  onSubmit?(value: number): void;
}

/** A named value with a text input and a slider. */
export function PopoverSliderComponent({ elemId, data, onChange, onSubmit }: PopoverSliderProps) {
  const { name, postfix = "" } = data;
  const [minRange, maxRange] = [data.minRange || 0, data.maxRange || 100];
  const parser = new NumberParser();
  // Taken from `data` at the first render only; from then on the number lives here.
  const [value, setValue] = useState(data.slideValue);
  const [shown, setShown] = useState(parser.format(value) + postfix);
  // The text to return to when the input can't be read, without the postfix. It isn't drawn
  // directly, so a ref is enough.
  const accepted = useRef(parser.format(value));

  // Reports only a number that differs, so Enter on an unchanged value calls no `onChange`.
  const accept = (number: number, suffix: string) => {
    accepted.current = parser.format(number);
    setShown(accepted.current + suffix);
    setValue(number);
    if (number !== value) onChange(number);
  };
  // Applies the upper limit only: in a range from 25 to 400, "12" may be the start of "120". An
  // emptied input counts as 0.
  const onValueChange = (typed: string) => {
    const suffix = typed.endsWith(postfix) ? postfix : "";
    const text = typed.slice(0, typed.length - suffix.length);
    // A number that ends in a separator or a fraction's zero is still being typed.
    const isPartial = /^([+-]|[.,]\d*|[+-]?\d+[.,](\d*0)?)$/.test(text);
    const number = text === "" ? 0 : parser.parse(text);
    if (isPartial) {
      // A lone sign or separator holds no number to submit, so the earlier text stays accepted.
      if (text.length > 1) accepted.current = text;
      setShown(typed);
    } else if (number === undefined) {
      setShown(accepted.current + suffix);
    } else {
      accept(Math.min(number, maxRange), suffix);
    }
  };
  const submit = () => {
    // Reads the accepted text and not the one on show, so Enter after a lone "-" submits the
    // number before it. The lower limit applies here too: 12 becomes 25.
    const number = clamp(parser.parse(accepted.current) ?? value, minRange, maxRange);
    accept(number, postfix);
    onSubmit?.(number);
  };

  return (
    <div id={`${elemId}-popover-slider-container`} className="zr-popover-slider">
      <label id={`${elemId}-popover-slider-name`} htmlFor={`zr-slide-input${name}`}>
        {name}
      </label>
      <input
        id={`zr-slide-input${name}`}
        inputMode="decimal"
        size={Math.max(parser.format(minRange).length, parser.format(maxRange).length) + postfix.length}
        value={shown}
        onChange={(event) => onValueChange(event.target.value)}
        onKeyDown={(event) => event.key === "Enter" && submit()}
      />
      <ZRSliderComponent
        elemId={`${elemId}-popover-slider`}
        {...{ value, minRange, maxRange }}
        label={name}
        onChange={(number) => accept(number, postfix)}
      />
    </div>
  );
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);
