import { IconButton, Tooltip } from "@mui/material";
import { CheckIcon, CopyIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { copyText } from "#shell/context";

/** How long a copy is acknowledged. */
const copiedDuration = 1500;

/** Copies texts to the clipboard. `copied` is true for a moment after each. `copy` says whether it has worked. */
export function useCopy(): { copied: boolean; copy(text: string): Promise<boolean> } {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), copiedDuration);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = async (text: string) => {
    const isDone = await copyText(text);
    setCopied(isDone);
    return isDone;
  };
  return { copied, copy };
}

interface CopyButtonProps {
  text: string;
  /** What is copied, for the hint: "Copy id". */
  name?: string;
  title?: string;
  size?: number;
  onCopy?(): void;
}

/** Puts a text on the clipboard. */
export function CopyButton({
  text,
  name = "",
  title = `Copy ${name}`.trim(),
  size = 24,
  onCopy,
}: CopyButtonProps) {
  const { copied, copy } = useCopy();
  const CopyStateIcon = copied ? CheckIcon : CopyIcon;
  return (
    <Tooltip title={copied ? "Copied" : title}>
      <IconButton
        aria-label={title}
        data-copied={copied}
        sx={{ width: size, height: size }}
        onClick={() => copy(text).then((isDone) => isDone && onCopy?.())}
      >
        <CopyStateIcon size={Math.min(size - 4, 16)} />
      </IconButton>
    </Tooltip>
  );
}
