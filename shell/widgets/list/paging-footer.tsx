import { ButtonBase, IconButton, Menu, MenuItem, styled, Tooltip } from "@mui/material";
import {
  CaretDownIcon,
  CaretLeftIcon,
  CaretLineLeftIcon,
  CaretLineRightIcon,
  CaretRightIcon,
  type Icon,
} from "@phosphor-icons/react";
import { useState } from "react";
import { tokens } from "#shell/theme";
import { busyBorder } from "../busy-button.tsx";
import { lastPageOf } from "./list-store.ts";

const Foot = styled("footer")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  justifyContent: "flex-end",
  gap: 2,
  flex: "none",
  // Its line covers that of a last row right above.
  position: "relative",
  marginTop: -1,
  height: tokens.height.listFoot + 1,
  background: theme.vars.palette.surface,
  padding: "0 8px",
  borderTop: `1px solid ${theme.vars.palette.line}`,
  ...theme.typography.caption,
  color: theme.vars.palette.soft,
  whiteSpace: "nowrap",
  "& .size": {
    ...theme.typography.caption,
    height: tokens.height.iconButtonSmall,
    gap: 4,
    padding: "0 6px",
    marginRight: 8,
    borderRadius: tokens.radius.control,
    color: theme.vars.palette.ink,
    fontWeight: 500,
  },
  "& .range": { marginRight: 8 },
  "& .past-end": {
    ...theme.typography.caption,
    color: theme.vars.palette.failed,
    textDecoration: "underline",
    marginRight: 8,
  },
}));

const choices = [5, 10, 25, 50, 100];

interface PageSizeProps {
  value: number;
  sizes: number[];
  isShort: boolean;
  onChange(size: number): void;
}

function PageSize({ value, sizes, isShort, onChange }: PageSizeProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      {!isShort && <span>Rows per page</span>}
      <ButtonBase
        className="size"
        aria-haspopup="menu"
        aria-label={`Rows per page: ${value}`}
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        {value}
        <CaretDownIcon size={12} />
      </ButtonBase>
      <Menu anchorEl={anchor} open={anchor !== null} onClose={() => setAnchor(null)}>
        {(isShort ? [value] : sizes).map((size) => (
          <MenuItem
            key={size}
            selected={size === value}
            onClick={() => {
              setAnchor(null);
              onChange(size);
            }}
          >
            {size}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}

interface PageButtonProps {
  label: string;
  icon: Icon;
  disabled: boolean;
  onClick(): void;
}

function PageButton({ label, icon: PageIcon, disabled, onClick }: PageButtonProps) {
  return (
    <Tooltip title={label}>
      {/* At the first and the last page, a disabled button would lose the focus. */}
      <IconButton aria-label={label} aria-disabled={disabled} onClick={() => disabled || onClick()}>
        <PageIcon size={16} />
      </IconButton>
    </Tooltip>
  );
}

interface PagingFooterProps {
  /** From 0. */
  page: number;
  rowsPerPage: number;
  onPaginationChange(page: number, rowsPerPage: number): void;
  /** For little room: the current page size is the only choice. */
  inShort?: boolean;
  /** The request for another page runs. */
  setBorder?: boolean;
}

/** Pages through a list whose rows are counted. */
export function CountPagingFooter({ count, ...props }: PagingFooterProps & { count: number }) {
  const { rowsPerPage, onPaginationChange, inShort = false, setBorder = false } = props;
  const total = Math.max(count, 0);
  const page = total === 0 ? 0 : props.page;
  const last = lastPageOf(count, rowsPerPage);
  const pages = Math.ceil(total / rowsPerPage);
  const isPastEnd = props.page > 0 && props.page >= pages;
  const goTo = (next: number) => () => onPaginationChange(next, rowsPerPage);
  return (
    <Foot sx={setBorder ? busyBorder : undefined}>
      {isPastEnd && (
        <ButtonBase className="past-end" onClick={goTo(0)}>
          Page {props.page + 1} of {pages}
        </ButtonBase>
      )}
      <PageSize
        isShort={inShort}
        value={rowsPerPage}
        sizes={choices}
        onChange={(size) => onPaginationChange(0, size)}
      />
      {!isPastEnd && (
        <span className="range">
          {(total === 0 ? 0 : page * rowsPerPage + 1).toLocaleString()}–
          {Math.min((page + 1) * rowsPerPage, total).toLocaleString()} of {total.toLocaleString()}
        </span>
      )}
      <PageButton label="first page" icon={CaretLineLeftIcon} disabled={page === 0} onClick={goTo(0)} />
      <PageButton label="previous page" icon={CaretLeftIcon} disabled={page === 0} onClick={goTo(page - 1)} />
      <PageButton label="next page" icon={CaretRightIcon} disabled={page >= last} onClick={goTo(page + 1)} />
      <PageButton label="last page" icon={CaretLineRightIcon} disabled={page >= last} onClick={goTo(last)} />
    </Foot>
  );
}

interface LinkPagingFooterProps extends PagingFooterProps {
  prevLink: string;
  nextLink: string;
  /** Rows on this page. */
  curCount: number;
  /** Adds the button "last page"; only the caller can find that page. */
  onLastPageClick?(): void;
}

/** Pages through a list by its next and previous links. */
export function LinkPagingFooter({
  page,
  rowsPerPage,
  prevLink,
  nextLink,
  curCount,
  onPaginationChange,
  onLastPageClick,
  inShort = false,
  setBorder = false,
}: LinkPagingFooterProps) {
  const sizes = choices.includes(rowsPerPage) ? choices : [...choices, rowsPerPage];
  const goTo = (next: number) => () => onPaginationChange(next, rowsPerPage);
  const before = page * rowsPerPage;
  return (
    <Foot sx={setBorder ? busyBorder : undefined}>
      <PageSize
        isShort={inShort}
        value={rowsPerPage}
        sizes={sizes}
        onChange={(size) => onPaginationChange(0, size)}
      />
      <span className="range">
        {curCount === 0 ? 0 : before + 1}–{before + curCount} of{" "}
        {nextLink ? `more than ${before + curCount}` : before + curCount}
      </span>
      <PageButton label="first page" icon={CaretLineLeftIcon} disabled={page === 0} onClick={goTo(0)} />
      <PageButton
        label="previous page"
        icon={CaretLeftIcon}
        // While the first page loads, the link is still that of the page before.
        disabled={!prevLink || page === 0}
        onClick={goTo(page - 1)}
      />
      <PageButton label="next page" icon={CaretRightIcon} disabled={!nextLink} onClick={goTo(page + 1)} />
      {onLastPageClick && (
        <PageButton
          label="last page"
          icon={CaretLineRightIcon}
          disabled={!nextLink}
          onClick={onLastPageClick}
        />
      )}
    </Foot>
  );
}
