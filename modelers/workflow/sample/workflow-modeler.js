// Stands here while the sources are served. `npm run build` puts the finished script in its place.
import "../define.ts";
