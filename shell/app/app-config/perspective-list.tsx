import { ButtonBase, IconButton, Switch, styled, Tooltip } from "@mui/material";
import { CaretDownIcon, CaretUpIcon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";
import { moved } from "./moved.ts";

const List = styled("ul")(({ theme }) => ({
  listStyle: "none",
  margin: 0,
  padding: 8,
  overflow: "auto",
  borderRight: `1px solid ${theme.vars.palette.line}`,
  "& li": {
    display: "flex",
    alignItems: "center",
    gap: 2,
    height: tokens.height.listRow,
    paddingRight: 8,
    borderRadius: tokens.radius.control,
  },
  "& li:hover": { background: theme.vars.palette.hover },
  "& li[aria-current=true]": { background: theme.vars.palette.hereSoft, fontWeight: 500 },
  "& li[data-changed=true]": { boxShadow: `inset 3px 0 ${theme.vars.palette.carried}` },
  "& .name": {
    flex: 1,
    justifyContent: "flex-start",
    height: "100%",
    padding: "0 8px",
    font: "inherit",
    borderRadius: "inherit",
  },
  "& .name[data-off=true]": { color: theme.vars.palette.faint },
  "& li:not(:hover, :focus-within) .move": { opacity: 0 },
}));

interface PerspectiveListProps {
  order: string[];
  titleOf(perspective: string): string;
  isEnabled(perspective: string): boolean;
  isChanged(perspective: string): boolean;
  selected: string;
  onSelect(perspective: string): void;
  onEnable(perspective: string, enabled: boolean): void;
  onOrder(order: string[]): void;
}

/** The perspectives in the order of the rail. */
export function PerspectiveList(props: PerspectiveListProps) {
  const { order, titleOf, isEnabled, isChanged, selected, onSelect, onEnable, onOrder } = props;
  return (
    <List aria-label="Perspectives">
      {order.map((perspective, position) => (
        <li key={perspective} aria-current={perspective === selected} data-changed={isChanged(perspective)}>
          <ButtonBase
            className="name"
            data-off={!isEnabled(perspective)}
            onClick={() => onSelect(perspective)}
          >
            {titleOf(perspective)}
          </ButtonBase>
          <MoveButtons name={titleOf(perspective)} position={position} list={order} onMove={onOrder} />
          <Switch
            checked={isEnabled(perspective)}
            slotProps={{ input: { "aria-label": `Enable ${titleOf(perspective)}` } }}
            onChange={({ target }) => onEnable(perspective, target.checked)}
          />
        </li>
      ))}
    </List>
  );
}

interface MoveButtonsProps<T> {
  name: string;
  position: number;
  list: readonly T[];
  onMove(list: T[]): void;
}

/** Moves an entry of a list by one place. */
export function MoveButtons<T>({ name, position, list, onMove }: MoveButtonsProps<T>) {
  const steps = [
    { label: `Move ${name} up`, to: position - 1, StepIcon: CaretUpIcon },
    { label: `Move ${name} down`, to: position + 1, StepIcon: CaretDownIcon },
  ];
  return (
    <span className="move">
      {steps.map(({ label, to, StepIcon }) => (
        <Tooltip key={label} title={label}>
          <span>
            <IconButton
              size="small"
              aria-label={label}
              disabled={to < 0 || to >= list.length}
              onClick={() => onMove(moved(list, position, to))}
            >
              <StepIcon size={14} />
            </IconButton>
          </span>
        </Tooltip>
      ))}
    </span>
  );
}
