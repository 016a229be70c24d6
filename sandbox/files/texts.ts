import { prose } from "./prose.ts";
import { randomFrom, type Sample } from "./sample.ts";

export function textFile({ title, facts, topic, size }: Sample): Buffer {
  const lines = Object.entries(facts).map(([name, value]) => `${name}: ${value}`);
  return filled(
    [title, "=".repeat(title.length), "", ...lines, "", ...prose[topic].flatMap((text) => [text, ""])].join(
      "\n",
    ),
    size,
  );
}

/** A car's journey, one reading a second, as many as fit. */
export function jsonFile({ title, facts, variant, size }: Sample): Buffer {
  const random = randomFrom(variant);
  const start = `{\n"title": ${JSON.stringify(title)},\n"facts": ${JSON.stringify(facts)},\n"readings": [`;
  const readings: string[] = [];
  let speed = 52;
  for (let length = start.length + 3, second = 0; ; second++) {
    speed = Math.max(0, Math.min(90, speed + (random() - 0.5) * 8));
    const reading = `\n{"second": ${second}, "speed": ${speed.toFixed(1)}, "braking": ${(random() * 0.4).toFixed(3)}}`;
    length += reading.length + 1;
    if (length > size) break;
    readings.push(reading);
  }
  return filled(`${start}${readings.join(",")}\n]}`, size);
}

/**
 * Payments, one a line, as many as fit, as a German spreadsheet saves them: in Windows-1252, with commas in numbers.
 * A thousand of them repeat, which keeps large files quick to make.
 */
export function csvFile({ variant, size }: Sample): Buffer {
  const random = randomFrom(variant);
  const towns = ["Köln", "Lübeck", "Kiel", "Düren", "Hamburg", "Münster"];
  const head = "date;town;net;vat;gross\n";
  const lines = Array.from({ length: 1000 }, () => {
    const net = 40 + random() * 4000;
    const day = String(1 + Math.floor(random() * 28)).padStart(2, "0");
    const month = String(1 + Math.floor(random() * 12)).padStart(2, "0");
    const town = towns[Math.floor(random() * towns.length)];
    const amounts = [net, net * 0.19, net * 1.19].map((amount) => amount.toFixed(2).replace(".", ","));
    return `${day}.${month}.;${town};${amounts.join(";")}\n`;
  });
  const file = Buffer.concat([Buffer.from(head), Buffer.alloc(size - head.length, lines.join(""), "latin1")]);
  return file.fill("\n", file.lastIndexOf("\n"));
}

/** Pads to the size with blank lines, which text, JSON and CSV readers ignore. */
function filled(text: string, size: number): Buffer {
  const content = Buffer.from(text);
  return Buffer.concat([content, Buffer.alloc(size - content.length, "\n")]);
}
