import { pageReportScript } from '@/protocol';
import type { SiteUser } from '../data/users';
import { escape } from '../escape';
import type { DemoSite } from '../site';
import { filterTexts } from '../text-filter';

/** A request for a page. */
export interface Visit {
  site: DemoSite;
  url: URL;
  /** The user, if one is logged in. */
  user?: SiteUser;
  /** Fields of the form that was sent, if any. */
  form?: URLSearchParams;
}

/** Creates the content of a page, or a complete response. */
export type Page = (visit: Visit) => PageContent | Response;

export interface PageContent {
  title: string;
  /** HTML. */
  body: string;
}

/** Creates a page in the style of the site. The page reports its address to the app if it is shown there. */
export function layOut({ site, user }: Visit, content: PageContent): string {
  const { title, body } = filterTexts('', content, 'en') as PageContent;
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<script>${pageReportScript(site.appOrigins)}</script>
<title>${escape(title)}</title>
<style>${STYLE}</style>
<header><b>${escape(site.courses[0].fullname)}</b>${user ? `<span>${escape(user.firstname)}</span>` : ''}</header>
<main><h1>${escape(title)}</h1>${body}</main>
</html>`;
}

/** A form that sends its fields to the current page. */
export function form(fields: string, button: string): string {
  return `<form method="post">${fields}<button type="submit">${button}</button></form>`;
}

export function field(name: string, label: string, attributes = ''): string {
  return `<label for="id_${name}">${label}</label><input id="id_${name}" name="${name}" ${attributes}>`;
}

const STYLE = `
:root { color-scheme: light dark; --accent: #2b388f; --edge: #c9ccd9; --ground: #f4f5fa; --card: #fff; }
@media (prefers-color-scheme: dark) { :root { --accent: #a9b4f5; --edge: #4a4d5c; --ground: #16171d; --card: #22232b; } }
* { box-sizing: border-box }
body { margin: 0; font: 1rem/1.5 system-ui, sans-serif; background: var(--ground); }
header { display: flex; justify-content: space-between; padding: .9rem 1.25rem; }
header { background: var(--card); border-bottom: 1px solid var(--edge) }
header b, a { color: var(--accent) }
main { max-width: 30rem; margin: 1.5rem auto; padding: 1.5rem 1.25rem; background: var(--card); border-radius: .75rem; }
h1 { margin: 0 0 1rem; font-size: 1.4rem; line-height: 1.25 }
label { display: block; margin: 1rem 0 .25rem; font-weight: 600 }
input, textarea, button { width: 100%; min-height: 44px; font: inherit; border-radius: .5rem }
input, textarea { padding: .5rem .75rem; border: 1px solid var(--edge); background: transparent; color: inherit }
button { margin-top: 1rem; font-weight: 600; border: 0; background: var(--accent); color: var(--card) }
.alert { padding: .75rem 1rem; border-radius: .5rem; background: color-mix(in srgb, var(--accent) 12%, transparent) }
@media (max-width: 32rem) { main { margin: 0; border-radius: 0 } }
`;
