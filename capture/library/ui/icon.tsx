import relative from "@phosphor-icons/core/regular/clock.svg?raw";
import info from "@phosphor-icons/core/regular/info.svg?raw";
import help from "@phosphor-icons/core/regular/question.svg?raw";
import warning from "@phosphor-icons/core/regular/warning.svg?raw";
import error from "@phosphor-icons/core/regular/warning-circle.svg?raw";
import { ZRElement } from "./zr-element.tsx";

const icons = new Map(Object.entries({ error, help, info, relative, warning }));

/** Adds icons by name, as SVG markup that comes with the application. The library has those of its dialogs. */
export function registerIcons(markupByName: Record<string, string>): void {
  for (const [name, markup] of Object.entries(markupByName)) icons.set(name, markup);
}

export interface ZRIconProps {
  name: string;
  /** In multiples of the font size. */
  size?: number | string;
  id?: string;
  title?: string;
  className?: string;
}

export function ZRIcon({ name, size = 1, ...attributes }: ZRIconProps) {
  const markup = icons.get(name) ?? icons.get(name.toLowerCase()) ?? "";
  return (
    <ZRElement
      tag="zr-icon"
      aria-hidden
      data-icon={name}
      style={{ fontSize: `${size}em` }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup is the application's own.
      dangerouslySetInnerHTML={{ __html: markup }}
      {...attributes}
    />
  );
}
