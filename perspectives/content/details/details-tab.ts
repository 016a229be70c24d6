import type { ComponentType } from "react";
import type { ContentObject } from "#content/objects";

export interface DetailsTabProps {
  /** Drawn anew for another object; takes the new state of the same one after a change. */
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
