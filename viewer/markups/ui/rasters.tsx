/*
 * Lists the recently used images and turns a chosen one into the active raster tool. A new file is
 * checked for type and size, read as base64 and matched against the recent images. From there it
 * takes the same path as a click on a tile: the image is decoded, stored, put among the recent
 * ones and handed to the tool. Failures on either path end in one notification and leave the
 * stored images as they were.
 */
import { chooseFiles, fileToBase64 } from "#base/file";
import { newId } from "#base/id";
import { addNotification, selectPageList, type ViewerStore } from "#viewer/store";
import { Button, useSelector, useViewerStore } from "#viewer/ui";
import { type Raster, rasterUrl } from "../model/markup.ts";
import { addRecentRaster } from "../model/preferences.ts";
import { activateTool, drawing } from "../state/drawing.ts";
import { addRaster, markups, setPreferences } from "../state/markups.ts";
import { Section } from "./pane-parts.tsx";

const imageTypes = ["image/png", "image/jpeg", "image/gif", "image/webp"];
/**
 * Counted in decimal megabytes, so the limit is 5,000,000 bytes.
 */
const maximumMegabytes = 5;

/** The images that the user placed last. A click on one makes it the tool. */
export function RasterList({ search }: { search: string }) {
  const store = useViewerStore();
  const recent = useSelector((state) => markups.select(state).recentRasters);
  const hasPages = useSelector((state) => selectPageList(state).length > 0);
  const activeUri = useSelector((state) => drawing.select(state).toolData?.props?.rasterUri);
  // `filter` makes a new array, so reversing it leaves the store's list alone. The end of the
  // stored list comes out on top.
  const shown = recent.filter(({ name = "" }) => name.toLowerCase().includes(search.toLowerCase())).reverse();
  return (
    <Section title={store.intl.formatMessage("rasters.title")}>
      {shown.length === 0 && <p className="qv-ny-markup-hint">{store.intl.formatMessage("rasters.empty")}</p>}
      {shown.map((raster) => (
        <button
          key={raster.uri}
          type="button"
          className="qv-ny-markup-tile"
          aria-pressed={raster.uri === activeUri}
          disabled={!hasPages}
          onClick={() => activateRaster(store, raster)}
        >
          <img src={rasterUrl(raster)} alt="" />
          <span>{raster.name}</span>
        </button>
      ))}
      <Button primary={false} disabled={!hasPages} onClick={() => chooseImage(store)}>
        {store.intl.formatMessage("rasters.choose")}
      </Button>
    </Section>
  );
}

async function chooseImage(store: ViewerStore) {
  const [file] = await chooseFiles(imageTypes.join());
  if (!file) return;
  const { name, type: mimeType, size: byteSize } = file;
  // Type and size are tested before the file is read, so an unfit one is never loaded into memory.
  const dataImage =
    imageTypes.includes(mimeType) && byteSize <= maximumMegabytes * 1e6 && (await fileToBase64(file));
  if (!dataImage) return reportUnusable(store, name);
  // The same content keeps its known uri, so choosing a file twice does not make a second image of
  // it.
  const known = markups
    .select(store.getState())
    .recentRasters.find((raster) => raster.dataImage === dataImage);
  await activateRaster(
    store,
    known ?? { uri: `urn:uuid:${newId()}`, dataImage, name, mimeType, byteSize, encoding: "base64" },
  );
}

async function activateRaster(store: ViewerStore, raster: Raster) {
  const { dispatch, getState } = store;
  const image = Object.assign(new Image(), { src: rasterUrl(raster) });
  try {
    // Rejects when the browser cannot show the image. It has to come before the dispatches, and it
    // also makes the natural width and height available.
    await image.decode();
  } catch {
    return reportUnusable(store, raster.name);
  }
  const props = { rasterUri: raster.uri, imageWidth: image.naturalWidth, imageHeight: image.naturalHeight };
  const { newRecentRasters } = addRecentRaster(markups.select(getState()), raster);
  // The raster is stored before the tool that refers to it by uri becomes active.
  dispatch(addRaster(raster));
  dispatch(setPreferences({ changes: { recentRasters: newRecentRasters } }));
  dispatch(activateTool({ toolData: { tool: "raster", props } }));
}

function reportUnusable({ dispatch, intl }: ViewerStore, name = "") {
  dispatch(
    addNotification("error", intl.formatMessage("rasters.unusable", { name, megabytes: maximumMegabytes })),
  );
}
