import type { Bounds } from "./bounds.ts";
import type { Point } from "./geometry.ts";

/** One command of SVG path data with its numbers; repeated groups of numbers are commands of their own. */
interface PathCommand {
  readonly letter: string;
  readonly numbers: readonly number[];
}

/** What each number of a command is: x, y, a length along x or y, an angle or a flag. */
const kinds: Record<string, string> = {
  m: "xy",
  l: "xy",
  h: "x",
  v: "y",
  c: "xyxyxy",
  s: "xyxy",
  q: "xyxy",
  t: "xy",
  a: "wh-ffxy",
  z: "",
};

/** Throws where the data breaks the grammar of paths. */
export function parsePath(data: string): PathCommand[] {
  const commands: PathCommand[] = [];
  let at = 0;
  const read = (pattern: RegExp): string | undefined => {
    pattern.lastIndex = at;
    const found = pattern.exec(data)?.[1];
    if (found !== undefined) at = pattern.lastIndex;
    return found;
  };
  for (let letter = read(/\s*([a-z])/iy); letter !== undefined; letter = read(/[\s,]*([a-z])/iy)) {
    const kind = kinds[letter.toLowerCase()];
    if (kind === undefined || (commands.length === 0 && letter.toLowerCase() !== "m")) {
      throw new SyntaxError(`No path command at ${at}: ${data}`);
    }
    do {
      const numbers: number[] = [];
      for (const what of kind) {
        // Flags are single digits, which may stand together.
        const text = read(
          what === "f" ? /[\s,]*([01])/y : /[\s,]*([-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)/iy,
        );
        if (text === undefined) throw new SyntaxError(`Path data ends or breaks at ${at}: ${data}`);
        numbers.push(Number(text));
      }
      commands.push({ letter, numbers });
      // Further points after a move are lines.
      if (letter === "M") letter = "L";
      if (letter === "m") letter = "l";
    } while (kind !== "" && /^[\s,]*[-+.\d]/.test(data.slice(at, at + 20)));
  }
  if (commands.length === 0 || data.slice(at).trim() !== "") {
    throw new SyntaxError(`Path data breaks at ${at}: ${data}`);
  }
  return commands;
}

/**
 * The points of a path: where each command ends, with the control points of curves if they are asked for. The
 * bulge of an arc doesn't count.
 */
export function pathPoints(commands: readonly PathCommand[], withControls = false): Point[] {
  const points: Point[] = [];
  let current: Point = { x: 0, y: 0 };
  for (const { letter, numbers } of commands) {
    const kind = kinds[letter.toLowerCase()] ?? "";
    const origin = letter === letter.toLowerCase() ? current : { x: 0, y: 0 };
    const found: Point[] = [];
    if (kind === "x") found.push({ x: origin.x + (numbers[0] ?? 0), y: current.y });
    else if (kind === "y") found.push({ x: current.x, y: origin.y + (numbers[0] ?? 0) });
    else {
      for (let at = kind.indexOf("x"); at >= 0; at = kind.indexOf("x", at + 1)) {
        found.push({ x: origin.x + (numbers[at] ?? 0), y: origin.y + (numbers[at + 1] ?? 0) });
      }
    }
    const end = found.at(-1);
    if (end === undefined) continue;
    points.push(...(withControls ? found : [end]));
    current = end;
  }
  return points;
}

/** The path stretched from one rectangle into another. */
export function stretchPath(commands: readonly PathCommand[], from: Bounds, to: Bounds): string {
  const scaleX = from.width === 0 ? 0 : to.width / from.width;
  const scaleY = from.height === 0 ? 0 : to.height / from.height;
  const data = commands.map(({ letter, numbers }, index) => {
    const kind = kinds[letter.toLowerCase()] ?? "";
    const absolute = letter !== letter.toLowerCase() || index === 0;
    const values = numbers.map((value, at) => {
      switch (kind.charAt(at)) {
        case "x":
          return absolute ? (value - from.left) * scaleX + to.left : value * scaleX;
        case "y":
          return absolute ? (value - from.top) * scaleY + to.top : value * scaleY;
        case "w":
          return value * scaleX;
        case "h":
          return value * scaleY;
        default:
          return value;
      }
    });
    return letter + values.join(" ");
  });
  return data.join("");
}
