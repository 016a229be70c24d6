import { styled } from "@mui/material";

const Mark = styled("span")(({ theme }) => ({
  display: "inline-flex",
  alignItems: "center",
  gap: 10,
  ...theme.typography.h2,
  fontSize: 14,
}));

const bars = [
  { x: 0, y: 7, color: "#17212B" },
  { x: 4, y: 3, color: "#2550C4" },
  { x: 8, y: 0, color: "#17212B" },
  { x: 12, y: 5, color: "#2550C4" },
];

/** Four calls of different length. */
export function Logo({ name }: { name: boolean }) {
  return (
    <Mark>
      <svg width="18" height="14" viewBox="0 0 15 13" role="img" aria-label="Lumetry">
        {bars.map(({ x, y, color }) => (
          <rect key={x} x={x} y={y} width="2.6" height={13 - y} rx="1" fill={color} />
        ))}
      </svg>
      {name && "Lumetry"}
    </Mark>
  );
}
