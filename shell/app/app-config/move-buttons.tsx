/*
 * Renders an up and a down button for one entry and passes a reordered copy of the list to onMove.
 * A target outside the list only marks its button as disabled, so the click handler has to test
 * the target again.
 */
import { IconButton, Tooltip } from "@mui/material";
import { ArrowDownIcon, ArrowUpIcon } from "@phosphor-icons/react";

interface MoveButtonsProps<T> {
  name: string;
  position: number;
  list: readonly T[];
  onMove(list: T[]): void;
}

/** Moves an entry of a list by one place. */
export function MoveButtons<T>({ name, position, list, onMove }: MoveButtonsProps<T>) {
  const steps = [
    { label: `Move ${name} up`, to: position - 1, StepIcon: ArrowUpIcon },
    { label: `Move ${name} down`, to: position + 1, StepIcon: ArrowDownIcon },
  ];
  return (
    <span className="move">
      {steps.map(({ label, to, StepIcon }) => (
        <Tooltip key={label} title={label}>
          <IconButton
            size="small"
            aria-label={label}
            // A disabled button would lose the focus when its entry reaches the end.
            aria-disabled={!(to in list)}
            onClick={() => to in list && onMove(moved(list, position, to))}
          >
            <StepIcon size={14} />
          </IconButton>
        </Tooltip>
      ))}
    </span>
  );
}

/**
 * The target counts in the list after the removal: moving entry 0 of [a, b, c] to 1 leaves [b, c],
 * then gives [b, a, c]. The list passed in stays as it is.
 */
const moved = <T,>(list: readonly T[], from: number, to: number): T[] =>
  list.toSpliced(from, 1).toSpliced(to, 0, ...list.slice(from, from + 1));
