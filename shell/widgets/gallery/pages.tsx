import type { ComponentType } from "react";
import { Library } from "./library.tsx";
import { ListStates } from "./list-states.tsx";

/** What the gallery shows, by the name in its address. */
export const pages: Record<string, ComponentType> = { lists: ListStates, library: Library };
