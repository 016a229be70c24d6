import { type Answer, type Html, html, page } from "#sandbox/kernel";
import type { Person } from "#sandbox/tenant";
import type { Realm } from "./realm.ts";

/** As many people as fit a small window; the search field finds the others. */
const SHOWN = 5;

export interface SignInView {
  realm: Realm;
  clientId: string;
  people: Person[];
  /** The user that the client names, otherwise the typed one. */
  hint: string;
  chosen?: Person;
  authenticator?: string;
  wasRefused: boolean;
}

export function signInPage(view: SignInView): Answer {
  const { realm, clientId, people, hint, chosen, authenticator, wasRefused } = view;
  const first = [...new Set([...(chosen ? [chosen] : []), ...people])].slice(0, SHOWN);
  const isUnknown = hint !== "" && !chosen;
  return page(
    `Sign in to ${realm.name}`,
    html`<main>
  <h1>Sign in to ${realm.name}</h1>
  <p class="soft">for <code>${clientId}</code>${authenticator ? html` by <code>${authenticator}</code>` : undefined}</p>
  ${isUnknown && html`<p class="message failed" role="alert">${hint} can't sign in here. Choose somebody else.</p>`}
  <form method="post" class="people">
    ${first.map((person, index) => personButton(person, person === chosen, index === 0 && !isUnknown))}
  </form>
  <form method="post">
    <label for="person">Somebody else</label>
    <div class="row">
      <input id="person" name="person" list="people" autocomplete="off" spellcheck="false" required
        placeholder="name@nw.example" value="${isUnknown ? hint : ""}"${isUnknown && html` autofocus`}>
      <button>Sign in</button>
    </div>
    <datalist id="people">${people.map(({ email, firstName, lastName }) => html`<option value="${email}">${firstName} ${lastName}</option>`)}</datalist>
  </form>
  <footer>These are sample people of the sandbox on this machine. No password is needed.</footer>
</main>`,
    wasRefused ? 400 : 200,
  );
}

export function noticePage(title: string, message: string, advice: string, status: number): Answer {
  return page(
    title,
    html`<main><h1>${title}</h1><p>${message}</p><p class="soft">${advice}</p></main>`,
    status,
  );
}

function personButton(
  { id, firstName, lastName, email, title }: Person,
  chosen: boolean,
  focused: boolean,
): Html {
  return html`<button name="person" value="${id}"${chosen && html` class="chosen"`}${focused && html` autofocus`}>
      <span class="initials" aria-hidden="true">${firstName[0]}${lastName[0]}</span>
      <span class="who"><strong>${firstName} ${lastName}</strong><span class="soft">${email}</span></span>
      <span class="soft">${title}</span>
    </button>`;
}
