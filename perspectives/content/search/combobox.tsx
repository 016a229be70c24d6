import { Autocomplete, ListSubheader, OutlinedInput, styled } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, type ReactNode, useMemo, useRef, useState } from "react";
import { comparable } from "#base/names";
import { tokens } from "#shell/theme";
import { firstMatchesOf, mostMenuItems } from "#shell/widgets";

const { control, menuItem } = tokens.height;

const Field = styled("div")(({ theme }) => ({
  minWidth: 0,
  "& .MuiOutlinedInput-root.MuiOutlinedInput-root": {
    height: control,
    minHeight: control,
    padding: "0 26px 0 0",
    flexWrap: "nowrap",
  },
  "& .MuiOutlinedInput-root .MuiAutocomplete-input.MuiAutocomplete-input": {
    minWidth: 0,
    padding: "4px 0 4px 10px",
    textOverflow: "ellipsis",
  },
  "& .icon": { display: "flex", marginLeft: 9, marginRight: -4, color: theme.vars.palette.soft },
  "& .MuiAutocomplete-endAdornment": { right: "4px !important" },
  // A field that only adds something looks like a text button until it is hovered or focused.
  "&[data-quiet=true] .MuiOutlinedInput-root": {
    "&:not(:hover, .Mui-focused) .MuiOutlinedInput-notchedOutline": { borderColor: "transparent" },
    "&:not(:hover, .Mui-focused) .MuiAutocomplete-endAdornment": { opacity: 0 },
    "& input::placeholder": { color: theme.vars.palette.ink, fontWeight: 500 },
  },
}));

const menuStyle = {
  minWidth: 340,
  "& .MuiAutocomplete-paper": {
    boxShadow: tokens.shadow.dialog,
    borderRadius: `${tokens.radius.panel}px`,
    my: 1,
    "&.long::after": {
      content: '"Type a part of the name to find others."',
      display: "block",
      px: 3,
      py: 2,
      color: "soft",
    },
  },
  "& .MuiListSubheader-root": {
    top: -8,
    fontSize: tokens.type.group.size,
    lineHeight: "26px",
    px: 3,
    color: "soft",
    bgcolor: "sunken",
  },
  "& [role=group]": { p: 0 },
  "& .MuiAutocomplete-option.MuiAutocomplete-option": {
    minHeight: menuItem,
    px: 3,
    py: 1,
    gap: 3,
    "& .name": { flex: 1 },
    "& .code": { color: "soft" },
  },
};

interface ComboboxProps<Option> {
  "aria-label": string;
  value: Option | null;
  options: readonly Option[];
  labelOf(option: Option): string;
  /** The service's own name, by which an option is found too. */
  codeOf(option: Option): string;
  /** Options of a group stand together. */
  groupOf(option: Option): string;
  onPick(option: Option): void;
  /** Whether picking an option loads further ones, so that the list stays open. */
  loadsMore?(option: Option): boolean;
  placeholder?: string;
  icon?: ReactNode;
  /** What to do when nothing fits what was typed. */
  emptyHint?: string;
}

/** Enter chooses here. It must not send the form around the field when nothing was found. */
function keepEnter(event: KeyboardEvent): void {
  if (event.key === "Enter") event.preventDefault();
}

/** A choice among many, found by typing a part of its name. */
export function Combobox<Option>({
  "aria-label": label,
  value,
  options,
  labelOf,
  codeOf,
  groupOf,
  onPick,
  loadsMore = () => false,
  placeholder,
  icon,
  emptyHint = "",
}: ComboboxProps<Option>) {
  const [open, setOpen] = useState(false);
  const [typed, setTyped] = useState("");
  const field = useRef<HTMLInputElement>(null);
  /** Whether the list opens by the present click. */
  const opensByClick = useRef(false);
  /** Whether the list stays open after the present choice. */
  const staysOpen = useRef(false);
  const isSame = (one: Option, other: Option) =>
    codeOf(one) === codeOf(other) && groupOf(one) === groupOf(other);
  const filterOptions = useMemo(
    () => firstMatchesOf<Option>((option) => `${labelOf(option)} ${codeOf(option)} ${groupOf(option)}`),
    [labelOf, codeOf, groupOf],
  );
  /**
   * Enter takes the first option, so one whose whole name was typed comes first, with its group. The present value would
   * be highlighted in its place.
   */
  const withTypedFirst = (all: readonly Option[], text: string): Option[] => {
    const name = comparable(text.trim());
    const isTyped = (option: Option) =>
      [labelOf(option), codeOf(option)].some((one) => comparable(one) === name);
    const typedOption = value && isTyped(value) ? undefined : all.find(isTyped);
    if (typedOption === undefined) return [...all];
    const rank = (option: Option) =>
      option === typedOption ? 0 : groupOf(option) === groupOf(typedOption) ? 1 : 2;
    return all
      .filter((option) => !value || !isSame(option, value))
      .sort((one, other) => rank(one) - rank(other));
  };
  /** What is typed after a click on the closed field replaces its text, also when the field had the focus. */
  const selectText = () => {
    // A click on selected text unselects it once its listeners have run.
    if (opensByClick.current) requestAnimationFrame(() => field.current?.select());
    opensByClick.current = false;
  };
  return (
    <Field data-quiet={value === null} onKeyDown={keepEnter} onClick={selectText}>
      <Autocomplete<Option, false, true>
        disableClearable
        autoHighlight
        openOnFocus={false}
        selectOnFocus
        open={open}
        onOpen={({ type }) => {
          opensByClick.current = type === "mousedown" || type === "click";
          setOpen(true);
        }}
        onClose={(_, reason) => {
          setOpen(reason === "selectOption" && staysOpen.current);
          staysOpen.current = false;
        }}
        // Without a value the field must be told so, which its type doesn't know.
        value={value as NonNullable<Option>}
        inputValue={typed}
        onInputChange={(_, text) => setTyped(text)}
        options={options}
        filterOptions={(all, state) => filterOptions(withTypedFirst(all, state.inputValue), state)}
        getOptionLabel={labelOf}
        getOptionKey={(option) => `${groupOf(option)} ${codeOf(option)}`}
        isOptionEqualToValue={isSame}
        groupBy={groupOf}
        onChange={(_, option: Option | undefined) => {
          // Enter after a pasted text that fits nothing.
          if (option === undefined) return;
          onPick(option);
          if (loadsMore(option)) {
            staysOpen.current = true;
            setTyped(codeOf(option));
            // What is typed next looks for one of them.
            requestAnimationFrame(() => field.current?.select());
            return;
          }
          setOpen(false);
          setTyped(value === null ? "" : labelOf(option));
        }}
        popupIcon={<CaretDownIcon size={14} />}
        noOptionsText={`Nothing found. ${emptyHint}`}
        openText="Show all"
        closeText="Close the list"
        slotProps={{
          popper: { sx: menuStyle, placement: "bottom-start" },
          paper: { className: options.length > mostMenuItems ? "long" : undefined },
        }}
        // The control's own groups have no role, and a screen reader takes the options in them for nameless list items.
        renderGroup={({ key, group, children }) => (
          <li key={key} role="presentation">
            <ListSubheader component="div" aria-hidden>
              {group}
            </ListSubheader>
            {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't hold options. */}
            <ul role="group" aria-label={group}>
              {children}
            </ul>
          </li>
        )}
        renderOption={({ key, ...props }, option) => (
          <li key={key} {...props}>
            <span className="name">{labelOf(option)}</span>
            <span className="code">{codeOf(option)}</span>
          </li>
        )}
        renderInput={({ slotProps: { input, htmlInput } }) => (
          <OutlinedInput
            {...input}
            fullWidth
            placeholder={placeholder}
            startAdornment={icon && <span className="icon">{icon}</span>}
            inputRef={field}
            inputProps={{ ...htmlInput, "aria-label": label }}
          />
        )}
      />
    </Field>
  );
}
