import { CircularProgress, LinearProgress, styled, Typography } from "@mui/material";

const Ring = styled("span")({
  position: "relative",
  display: "inline-grid",
  placeItems: "center",
  "& > *": { gridArea: "1 / 1" },
});

const Line = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 12,
  "& .caption": { width: 350 },
  "& .MuiLinearProgress-root": { flex: 1, height: 4, borderRadius: 2, background: theme.vars.palette.line },
}));

interface ProgressWithLabelProps {
  /** Percent; undefined while it isn't known. */
  value?: number;
  /** With a caption the progress is a bar beside it, else a ring. */
  caption?: string;
}

/** Progress in percent, as a ring or a bar. */
export function ProgressWithLabel({ value, caption }: ProgressWithLabelProps) {
  const variant = value === undefined ? "indeterminate" : "determinate";
  const percent = value !== undefined && <Typography variant="caption">{Math.round(value)}%</Typography>;
  if (caption === undefined) {
    return (
      <Ring>
        <CircularProgress variant={variant} value={value} aria-label="Progress" />
        {percent}
      </Ring>
    );
  }
  return (
    <Line>
      <Typography className="caption" noWrap title={caption}>
        {caption}
      </Typography>
      <LinearProgress variant={variant} value={value} aria-label={caption} />
      {percent}
    </Line>
  );
}
