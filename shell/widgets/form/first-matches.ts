import { createFilterOptions, type FilterOptionsState } from "@mui/material";
import { asciiLetters } from "#base/names";
import { mostMenuItems } from "./choice.tsx";

/** Gives the options that hold what was typed, no more than can be drawn at once: a tenant can have thousands of users. */
export function firstMatchesOf<Option>(textOf: (option: Option) => string) {
  const filter = createFilterOptions<Option>({
    limit: mostMenuItems,
    trim: true,
    stringify: (option) => asciiLetters(textOf(option)),
  });
  return (options: Option[], state: FilterOptionsState<Option>): Option[] =>
    filter(options, { ...state, inputValue: asciiLetters(state.inputValue) });
}

export const firstMatches = firstMatchesOf((text: string) => text);
