/*
 * Renders a native button inside a `zr-button` element and turns the look props into class names.
 * The look props are split from the native attributes, `buttonClasses` picks the classes by
 * `type`, and the rest is spread onto the button. A focus flag, kept by the focus and blur
 * handlers, decides when a disabled button gets the native `disabled` attribute.
 */
import { type ComponentProps, useState } from "react";
import { ZRElement } from "./zr-element.tsx";

interface ButtonLook {
  /** "primary", "secondary" or another name that has a class. */
  kind?: string;
  /** "basic", "micro" or another such name. */
  sizeFactor?: string;
  style?: string;
  /** Absent for an ordinary button. */
  type?: "link" | "toolbar" | "iconLabel";
  disabled?: boolean;
  active?: boolean;
  iconsOnly?: boolean;
  /** A toolbar button is held down. */
  mouseDown?: boolean;
}

/**
 * `style` and `type` have other meanings on a native button, so the native versions are removed
 * before the two are joined.
 */
export type ZRButtonProps = ButtonLook & Omit<ComponentProps<"button">, keyof ButtonLook>;

/** A button that becomes disabled while it has the focus keeps it, and only ignores clicks. */
export function ZRButtonComponent(props: ZRButtonProps) {
  const { kind, sizeFactor, style, type, active, iconsOnly, mouseDown, className, ...attributes } = props;
  // These also stay in `attributes`, so the button must set them after the spread for its own
  // versions to win.
  const { disabled, onClick, onFocus, onBlur } = attributes;
  const [hasFocus, setHasFocus] = useState(false);
  const classes = [...buttonClasses(props), className].filter(Boolean).join(" ");
  return (
    <ZRElement tag="zr-button">
      <button
        type="button"
        className={classes}
        aria-pressed={active || undefined}
        {...attributes}
        disabled={disabled && !hasFocus}
        aria-disabled={disabled || undefined}
        onClick={disabled ? undefined : onClick}
        onFocus={(event) => {
          setHasFocus(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          // The next render can now set the native `disabled` that was held back during focus.
          setHasFocus(false);
          onBlur?.(event);
        }}
      />
    </ZRElement>
  );
}

function buttonClasses(look: ButtonLook): (string | false | undefined)[] {
  const {
    kind = "primary",
    sizeFactor = "basic",
    style,
    type,
    disabled,
    active,
    iconsOnly,
    mouseDown,
  } = look;
  // Kind, style and the disabled state add no class here.
  if (type === "iconLabel") return ["zr-btn-iconlabel", `zr-iconlabel-${sizeFactor}`];
  const styleClass = style && `zr-btn-${style}`;
  if (type !== "toolbar")
    return [
      `zr-btn-${kind}`,
      `zr-btn-${sizeFactor}`,
      styleClass,
      type === "link" && disabled && "zr-btn-disabled",
    ];
  // With `active` and `mouseDown` both set, the result is "zr-btn-active-toolbar" and
  // "zr-btn-toolbar-active-mousedown", without the plain "zr-btn-toolbar".
  return [
    !mouseDown && "zr-btn-toolbar",
    styleClass,
    disabled && "zr-btn-disabled-toolbar",
    active && "zr-btn-active-toolbar",
    iconsOnly && "zr-btn-icons-only",
    mouseDown && (active ? "zr-btn-toolbar-active-mousedown" : "zr-btn-toolbar-mousedown"),
  ];
}
