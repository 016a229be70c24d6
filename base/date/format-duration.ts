import { writeDigits } from "#base/number";

/** A span of time in its two largest units: "48 ms", "1.8 s", "2 min 5 s", "3 h 20 min", "4 d 2 h". */
export function formatDuration(milliseconds: number): string {
  if (milliseconds < 1000) return `${milliseconds} ms`;
  if (milliseconds < 60_000) return `${writeDigits((milliseconds / 1000).toFixed(1), { decimals: 1 })} s`;
  const seconds = Math.round(milliseconds / 1000);
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (hours === 0) return `${minutes} min ${seconds % 60} s`;
  return hours < 24 ? `${hours} h ${minutes % 60} min` : `${Math.floor(hours / 24)} d ${hours % 24} h`;
}
