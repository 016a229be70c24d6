import { createFilterOptions } from "@mui/material";
import { mostMenuItems } from "./choice.tsx";

/** The suggestions that hold what was typed, no more than can be drawn at once: a tenant can have thousands of users. */
export const firstMatches = createFilterOptions<string>({ limit: mostMenuItems, trim: true });
