import { tokens } from "#shell/theme";

const { color, font, type } = tokens;

/** Tick heights of thirty calls, as in the API Drawer. One failed, one is selected. */
const lengths = [
  26, 40, 34, 58, 30, 44, 92, 50, 38, 66, 120, 74, 46, 54, 160, 88, 62, 210, 96, 70, 134, 58, 80, 48, 64, 36,
  52, 30, 42, 24,
];
const failed = 10;
const selected = 17;
const height = Math.max(...lengths);
const step = 17;

const fillOf = (position: number) => {
  if (position === selected) return color.carried;
  return position === failed ? color.tickError : color.tickSuccess;
};

/** Unselected ticks are dimmed. */
const opacityOf = (position: number) => {
  if (position === selected) return 1;
  return position === failed ? 0.8 : 0.55;
};

/** A decorative chart of calls for the login screen. */
export function TickChart() {
  const textX = selected * step + 20;
  return (
    <svg viewBox={`0 0 ${lengths.length * step - 7} ${height}`} aria-hidden>
      {lengths.map((length, position) => (
        <rect
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          key={position}
          x={position * step}
          y={height - length}
          width="10"
          height={length}
          rx="3"
          fill={fillOf(position)}
          opacity={opacityOf(position)}
        />
      ))}
      <g fill={color.stripText} fontFamily={font.code} fontSize={type.code.size}>
        <text x={textX} y="9">
          POST /v3/files
        </text>
        <text x={textX} y="26">
          201
        </text>
        <text x={textX + 43} y="26">
          1.8 s
        </text>
      </g>
    </svg>
  );
}
