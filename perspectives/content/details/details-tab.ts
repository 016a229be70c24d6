import type { ComponentType } from "react";
import type { ContentObject } from "#content/objects";

export interface DetailsTabProps {
  /** The tab is remounted for another object, and rerendered when the same one changes. */
  object: ContentObject;
  /** The panel has the room for a form. The tab then reaches its edges, and brings its own foot. */
  wide: boolean;
  /** Shows the object's next version in its place. */
  succeed(next: ContentObject): void;
}

/** A tab of the details panel. Its content loads when it is first opened. */
export interface DetailsTab {
  id: string;
  label: string;
  /** Whether an object has this tab; all have it by default. */
  show?(object: ContentObject): boolean;
  load(): Promise<{ default: ComponentType<DetailsTabProps> }>;
}
