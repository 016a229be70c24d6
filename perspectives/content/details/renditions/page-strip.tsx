/*
 * Shows page thumbnails as a row of toggle buttons that works as one tab stop. Tab enters at the
 * page shown large, or at the first one, and the arrow keys move on from there.
 */
import { ButtonBase, styled } from "@mui/material";
import type { KeyboardEvent } from "react";
import { tokens } from "#shell/theme";

const Strip = styled("div")(({ theme }) => ({
  display: "flex",
  gap: 8,
  padding: 4,
  overflowX: "auto",
  "& button": {
    flex: "none",
    flexDirection: "column",
    gap: 2,
    color: theme.vars.palette.soft,
    ...theme.typography.caption,
  },
  "& img": {
    display: "block",
    minWidth: 40,
    height: 84,
    border: `1px solid ${theme.vars.palette.rim}`,
    borderRadius: tokens.radius.tag,
    background: theme.vars.palette.sunken,
  },
  "& [aria-pressed=true]": { color: theme.vars.palette.here, fontWeight: 600 },
  "& [aria-pressed=true] img": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -1 },
}));

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

interface PageStripProps {
  /** Addresses of the thumbnails. */
  urls: readonly string[];
  /** The page that is shown large, if one is. */
  shown: number | undefined;
  onShow(page: number): void;
}

/** The pages of a document beside each other. Arrows go from one to the next. */
export function PageStrip({ urls, shown, onShow }: PageStripProps) {
  const press = (event: KeyboardEvent<HTMLElement>) => {
    // Read from the DOM in display order, so a button's index equals its page number from 0.
    const pages = [...event.currentTarget.querySelectorAll("button")];
    // On the third of five pages, ArrowRight gives 2 + 1 = 3. On the first, ArrowLeft gives -1,
    // where the array has nothing, so the key is ignored.
    const page = pages.indexOf(event.target as HTMLButtonElement) + (steps[event.key] ?? 0);
    if (!(event.key in steps) || !pages[page]) return;
    event.preventDefault();
    pages[page].focus();
    // Arrows change the large page just when one is open; otherwise they move the focus alone.
    if (shown !== undefined) onShow(page);
  };
  return (
    <Strip role="group" aria-label="Pages" onKeyDown={press}>
      {urls.map((url, page) => (
        <ButtonBase
          key={url}
          aria-label={`Page ${page + 1}`}
          aria-pressed={page === shown}
          tabIndex={page === (shown ?? 0) ? 0 : -1}
          onClick={() => onShow(page)}
        >
          <img src={url} alt="" loading="lazy" />
          {page + 1}
        </ButtonBase>
      ))}
    </Strip>
  );
}
