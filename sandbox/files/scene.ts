import { randomFrom } from "./sample.ts";

type Color = [number, number, number];

const PAINTS: Color[] = [
  [178, 34, 34],
  [40, 78, 140],
  [222, 224, 226],
  [58, 62, 66],
  [42, 110, 84],
  [214, 160, 40],
];

const [width, height] = [480, 360];

/** A photo of a dented car in a yard. A JPEG lies on its side and says so, as a phone stores it. */
export async function damagePhoto(variant: number, format: "jpg" | "png"): Promise<Buffer> {
  const { default: sharp } = await import("sharp");
  const photo = sharp(paintScene(variant), { raw: { width, height, channels: 3 } });
  if (format === "png") return photo.png().toBuffer();
  return photo.rotate(270).withMetadata({ orientation: 6 }).jpeg().toBuffer();
}

/** Red, green and blue of each pixel, line by line. */
function paintScene(variant: number): Uint8Array {
  const random = randomFrom(variant);
  const paint = PAINTS[variant % PAINTS.length] as Color;
  const dent = { x: 0.24 + random() * 0.5, y: 0.56 + random() * 0.08, size: 0.03 + random() * 0.05 };
  const sky = 150 + random() * 70;
  const pixels = new Uint8Array(width * height * 3);
  for (let row = 0, at = 0; row < height; row++) {
    for (let column = 0; column < width; column++, at += 3) {
      const [x, y] = [column / width, row / height];
      let [red, green, blue]: Color =
        y < 0.46 ? [sky - 30, sky, sky + 30] : [118 + y * 20, 116 + y * 18, 110 + y * 14];
      const body = ellipse(x - 0.5, y - 0.61, 0.39, 0.115) || ellipse(x - 0.5, y - 0.5, 0.22, 0.13);
      if (body && y < 0.71) {
        const light = 1.18 - (y - 0.38) * 1.5;
        [red, green, blue] = [paint[0] * light, paint[1] * light, paint[2] * light];
        if (ellipse(x - 0.5, y - 0.485, 0.185, 0.085) && y < 0.52 && Math.abs(x - 0.5) > 0.006)
          [red, green, blue] = [52, 66, 78];
        const depth = Math.hypot(x - dent.x, (y - dent.y) * 1.4) / dent.size;
        if (depth < 1) {
          const shade = 0.35 + 0.5 * depth + 0.15 * Math.sin(depth * 20 + x * 160);
          [red, green, blue] = [red * shade, green * shade, blue * shade];
        }
      }
      for (const wheel of [0.27, 0.73]) {
        const distance = Math.hypot(x - wheel, ((y - 0.7) * height) / width);
        if (distance < 0.062) [red, green, blue] = distance < 0.034 ? [168, 170, 172] : [28, 28, 30];
      }
      pixels[at] = Math.min(255, red);
      pixels[at + 1] = Math.min(255, green);
      pixels[at + 2] = Math.min(255, blue);
    }
  }
  return pixels;
}

function ellipse(x: number, y: number, width: number, height: number): boolean {
  return (x / width) ** 2 + (y / height) ** 2 < 1;
}
