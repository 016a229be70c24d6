import { styled } from "@mui/material";
import { tokens } from "#shell/theme";

const { color } = tokens;

const Mark = styled("span")(({ theme }) => ({
  display: "inline-flex",
  alignItems: "center",
  gap: 10,
  ...theme.typography.h2,
  fontSize: 14,
  "@media (forced-colors: active)": { rect: { fill: "currentColor" } },
}));

const bars = [
  { x: 0, y: 7, light: color.ink, dark: color.stripText },
  { x: 4, y: 3, light: color.here, dark: color.stripText },
  { x: 8, y: 0, light: color.ink, dark: color.carried },
  { x: 12, y: 5, light: color.here, dark: color.stripText },
];

/** Four calls of different length. `on` names the background. */
export function Logo({ name, on = "light" }: { name: boolean; on?: "light" | "dark" }) {
  return (
    <Mark>
      <svg width="18" height="14" viewBox="0 0 15 13" role="img" aria-label="Lumetry">
        {bars.map((bar) => (
          <rect key={bar.x} x={bar.x} y={bar.y} width="2.6" height={13 - bar.y} rx="1" fill={bar[on]} />
        ))}
      </svg>
      {name && "Lumetry"}
    </Mark>
  );
}
