import { expect, test } from "vitest";
import { pictureAddress, showPicture } from "./show-picture.ts";

const svg = (width: number) =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="1"><script>x</script></svg>`], {
    type: "image/svg+xml",
  });

test.each([
  ["image/png", "blob:"],
  ["image/svg+xml", "data:"],
  ["text/html", "data:"],
  ["", "data:"],
])(
  "a file of the type %j that the browser opens by itself has no access to the page",
  async (type, scheme) => {
    expect(new URL(await pictureAddress(new Blob(["<script>"], { type }))).protocol).toBe(scheme);
  },
);

test("an element shows the last picture that it was given", async () => {
  const image = new Image();
  const end = showPicture(image, svg(2));
  end();
  showPicture(image, svg(3));
  await expect.poll(() => image.naturalWidth).toBe(3);
});
