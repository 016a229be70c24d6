import { Button, type ButtonProps } from "@mui/material";

/** A button that its own action removes. It first hands the focus to the screen or dialog around it. */
export function TransientButton({ onClick, ...button }: ButtonProps) {
  return (
    <Button
      {...button}
      onClick={(event) => {
        event.currentTarget.closest<HTMLElement>('[tabindex="-1"]')?.focus();
        onClick?.(event);
      }}
    />
  );
}
