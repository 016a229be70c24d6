import { icons } from "#diagram/stencilsets";

interface Props {
  readonly name: string | undefined;
  readonly color?: string | undefined;
}

/** An icon of a stencil set, with the classes by which hosts' stylesheets know it. A host's set can name pictures. */
export function StencilIcon({ name = "", color = "currentColor" }: Props) {
  const paths: Record<string, string> = icons;
  if (!(name in paths) && /[/.]/.test(name))
    return <img className="stencil-item-list-icon" src={name} alt="" />;
  return (
    <svg className={`qv-icons qv-icon-${name}`} viewBox="0 0 256 256" fill={color} aria-hidden="true">
      <path d={paths[name]} />
    </svg>
  );
}
