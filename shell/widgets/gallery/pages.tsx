import type { ComponentType } from "react";
import { Dialogs } from "./dialogs.tsx";
import { Library } from "./library.tsx";
import { ListStates } from "./list-states.tsx";
import { Properties } from "./properties.tsx";
import { Small } from "./small.tsx";

/** What the gallery shows, by the name in its address. */
export const pages: Record<string, ComponentType> = {
  lists: ListStates,
  library: Library,
  properties: Properties,
  dialogs: Dialogs,
  small: Small,
};
