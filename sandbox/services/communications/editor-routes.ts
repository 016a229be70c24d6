/*
 * Serves the document editor: its page, its script, and the reading and saving of one
 * communication's letter. Reading and saving share a path and `find`, which looks the
 * communication up anew for each request and refuses resources of another type. A save can tell
 * which text it began from, and is refused when somebody has changed the stored letter meanwhile.
 */
import { isDeepStrictEqual } from "node:util";
import {
  bodyFields,
  type Call,
  HttpError,
  html,
  page,
  type Route,
  requireText,
  type Store,
} from "#sandbox/kernel";
import editorScript from "./editor.js?raw";
import { Domain } from "./resources.ts";

const LETTER = "/design/editor/:domain/:id";

/** Pages of this machine may show the editor in a frame. */
const FRAME_ANCESTORS = "http://localhost:* http://*.localhost:* http://127.0.0.1:*";

const editorPage = html`<form class="editor">
<div class="row"><h1></h1><p role="status"></p><button disabled>Save</button></div>
<label for="subject">Subject</label>
<input id="subject" required disabled>
<label for="body">Text</label>
<textarea id="body" required disabled></textarea>
<p class="soft">{{customer.name}} stands for a value of the data. A saved change makes the communication a draft again.</p>
</form>
<script type="module" src="/design/editor.js"></script>`;

/** The document editor. Its frame is given no token, so its routes are open to this machine's pages. */
export function editorRoutes(store: Store): Route[] {
  const find = (call: Call) => {
    const domain = new Domain(store, call);
    return { domain, communication: domain.get(call.params.id, "lumbxcommunication") };
  };
  const routes: Route[] = [
    {
      method: "GET",
      path: "/design/index.html",
      answer: () => page("Document editor", editorPage, 200, FRAME_ANCESTORS),
    },
    {
      method: "GET",
      path: "/design/editor.js",
      answer: () => ({ status: 200, headers: { "content-type": "text/javascript" }, body: editorScript }),
    },
    {
      method: "GET",
      path: LETTER,
      answer(call) {
        const { name, content } = find(call).communication;
        // Subject and body lie beside the name, under the ids of the page's fields, by which the
        // script picks them.
        return { status: 200, body: { name, ...content } };
      },
    },
    {
      method: "PUT",
      path: LETTER,
      async answer(call) {
        const fields = await bodyFields(call);
        const content = { subject: requireText(fields, "subject"), body: requireText(fields, "body") };
        // Looked up after the body has been awaited. An await between this lookup and `change`
        // would let another save slip in after the comparison.
        const { domain, communication } = find(call);
        // What the editor's text began as. A save whose answer was lost may come again.
        const earlier = [fields.earlier ?? communication.content, content];
        // If the editor began from A and sends C while B is stored, neither matches and the save
        // is refused. If C is stored already, the repeated save passes. Without `earlier` the
        // stored text is compared with itself, which lets the save through.
        if (!earlier.some((letter) => isDeepStrictEqual(letter, communication.content)))
          throw new HttpError(409, "Somebody else has changed it. Copy your text, and open it again.");
        // An approved letter must pass REVIEW again after this, since the design routes refuse the
        // step from DRAFT to APPROVED.
        domain.change(communication, { content, state: "DRAFT" });
        return { status: 200, body: content };
      },
    },
  ];
  return routes.map((route) => ({ ...route, open: true }));
}
