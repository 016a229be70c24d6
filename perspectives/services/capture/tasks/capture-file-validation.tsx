/*
 * Shows one page of a session file as an SVG picture, marks the extracted values on it and lists
 * them in tables beside it. The hook makes a FilePages object and starts its loading; the
 * component only subscribes to that object's store and calls it to turn a page or try again. Marks
 * and picture share one coordinate system, 1000 units wide, so they scale together. The values are
 * read anew at each render with the scale of the page in view.
 */
import { Button, CircularProgress, IconButton, styled } from "@mui/material";
import { CaretLeftIcon, CaretRightIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { tokens } from "#shell/theme";
import { focusIfLost, ScrollArea } from "#shell/widgets";
import { readShownValues, type ShownValue } from "../validation/shown-values.ts";
import { displayWidth, FilePages, type FileSource } from "./file-pages.ts";

/**
 * Marks take fill and stroke from currentColor, so the rule for failed ones has to change only the
 * color to restyle both.
 */
const View = styled("div")(({ theme: { vars, typography } }) => ({
  display: "flex",
  flex: 1,
  minWidth: 0,
  "& .pages": { display: "flex", flexDirection: "column", flex: 1, minWidth: 0 },
  "& .bar": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    minHeight: tokens.height.strip,
    padding: "0 12px",
  },
  "& .page": { flex: 1, padding: 16, background: vars.palette.ground },
  "& .page svg": { display: "block", maxWidth: displayWidth, margin: "auto", boxShadow: tokens.shadow.row },
  "& rect": { fill: "currentColor", fillOpacity: 0.12, stroke: "currentColor", color: vars.palette.here },
  "& rect.failed, & [role=note]": { color: vars.palette.failed, strokeDasharray: "4 2" },
  "& .values": {
    flex: "0 0 min(520px, 44%)",
    padding: "8px 16px",
    overflow: "auto",
    borderLeft: `1px solid ${vars.palette.line}`,
  },
  "& table": { width: "100%", marginBottom: 16, borderCollapse: "collapse" },
  "& :is(th, td)": {
    padding: "4px 8px 4px 0",
    borderBottom: `1px solid ${vars.palette.line}`,
    textAlign: "left",
  },
  "& th": { ...typography.caption, color: vars.palette.soft },
}));

interface CaptureFileValidationProps {
  pages: FilePages;
  /** A UimData, or the service answer that holds one. */
  values?: unknown;
  /** Of the fields and columns, by name. */
  labels?: Record<string, string>;
  /** Shown above the values. */
  children?: ReactNode;
}

/** Loads the pages of the first `source`, until the component unmounts. */
export function useFilePages(source: FileSource): FilePages {
  // The initializer runs once for each mount, so a later change of `source` has no effect. A
  // caller that switches files has to remount the component, for example with a key.
  const [pages] = useState(() => new FilePages(source));
  useEffect(() => {
    const shown = new AbortController();
    void pages.open(shown.signal);
    // The abort reaches the requests that carry this signal, and it keeps FilePages from writing
    // its closing status.
    return () => shown.abort();
  }, [pages]);
  return pages;
}

/** A session file page by page, with its extracted values drawn over it. */
export function CaptureFileValidation({ pages, values, labels = {}, children }: CaptureFileValidationProps) {
  const { pages: slots, current, status, isBusy } = useStore(pages.store);
  const picture = slots[current]?.picture;
  // Before the page is drawn the scale is 0. The tables can be filled by then, and the marks
  // computed with it don't show, since the SVG needs the picture too.
  const { fields, rows } = readShownValues(values, picture?.scale ?? 0);
  // The first row alone decides the columns. A name that occurs only in later rows gets none.
  const columns = Object.keys(rows[0] ?? {});
  // The fields come first as record 0 and the table rows follow from 1. A field "Total" thus has
  // the key "0 Total" and the same name in the first row "1 Total", so they don't clash. Values of
  // other pages, and those without a rectangle, get no mark.
  const marks = [fields, ...rows].flatMap((record, row) =>
    Object.entries(record)
      .filter(([, { pageId, rect }]) => pageId === current && rect.length > 0)
      // biome-ignore lint/suspicious/noArrayIndexKey: rows have only their position.
      .map(([name, shown]) => <ValueBox key={`${row} ${name}`} name={labels[name] ?? name} shown={shown} />),
  );
  const page = useRef<HTMLDivElement>(null);
  // The button that leads to the first or the last page is disabled there.
  const retry = () => pages.retry().then(() => focusIfLost(page.current));
  // The index counts from 0, while the bar shows it plus one. Focus is looked after once the load
  // has ended, because only then is it settled which buttons are disabled.
  const show = (index: number) => pages.show(index).then(() => focusIfLost(page.current));
  return (
    <View>
      <div className="pages">
        <div className="bar">
          <IconButton aria-label="Previous page" disabled={current === 0} onClick={() => show(current - 1)}>
            <CaretLeftIcon size={16} />
          </IconButton>
          {slots.length > 0 && `Page ${current + 1} of ${slots.length}`}
          <IconButton
            aria-label="Next page"
            disabled={current + 1 >= slots.length}
            onClick={() => show(current + 1)}
          >
            <CaretRightIcon size={16} />
          </IconButton>
          {isBusy && <CircularProgress size={14} aria-label="Loading the page" />}
          <span role="status">{status}</span>
          {!isBusy && !picture && <Button onClick={retry}>Try again</Button>}
        </div>
        <ScrollArea ref={page} className="page">
          {picture && (
            <svg
              role="img"
              aria-label={`Page ${current + 1}`}
              viewBox={`0 0 ${displayWidth} ${picture.displayHeight}`}
            >
              <image href={picture.url} width={displayWidth} height={picture.displayHeight} />
              {marks}
            </svg>
          )}
        </ScrollArea>
      </div>
      <section className="values" aria-label="Extracted values" hidden={!values && !children}>
        {children}
        <table>
          <tbody>
            {Object.entries(fields).map(([name, value]) => (
              <tr key={name}>
                <th scope="row">{labels[name] ?? name}</th>
                <ValueCell shown={value} />
              </tr>
            ))}
          </tbody>
        </table>
        <table>
          <thead>
            <tr>
              {columns.map((name) => (
                <th key={name}>{labels[name] ?? name}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {[...rows.entries()].map(([position, row]) => (
              <tr key={position}>
                {columns.map((name) => (
                  <ValueCell key={name} shown={row[name]} />
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </section>
    </View>
  );
}

/**
 * Draws in the units of the SVG's viewBox, so the rectangle must already be scaled from the page's
 * own units. The title gives name, value and error as a tooltip. An empty error leaves the mark
 * without the "failed" class.
 */
function ValueBox({ name, shown: { value, error, rect } }: { name: string; shown: ShownValue }) {
  const [x, y, width, height] = rect;
  return (
    <rect {...{ x, y, width, height }} className={error && "failed"}>
      <title>{`${name}: ${value} ${error}`}</title>
    </rect>
  );
}

/**
 * A row may lack a column that the first row has; its cell then stays empty, which keeps the later
 * cells under their headings.
 */
const ValueCell = ({ shown }: { shown: ShownValue | undefined }) => (
  <td>
    {shown?.value}
    {shown?.error && <div role="note">{shown.error}</div>}
  </td>
);
