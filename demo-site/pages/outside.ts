import { escape } from '../escape';
import type { Page } from './page';

/** An external tool. It shows the data that it has received. */
export const tool: Page = ({ form }) => ({
  title: 'A tool of somebody else',
  body: form
    ? `<dl>${[...form].map(([name, value]) => `<dt><b>${escape(name)}</b></dt><dd>${escape(value)}</dd>`).join('')}</dl>`
    : '<p class="alert">Nobody has told who you are.</p>',
});

/** The page of an online meeting after joining. */
export const meetingRoom: Page = ({ site, url }) => ({
  title: site.module(Number(url.searchParams.get('id'))).module.name,
  body: '<p>You are in. Everybody else has the camera off.</p>',
});

export const playback: Page = () => ({
  title: 'Recording',
  body: '<p>Somebody clears a throat. The rest is silence.</p>',
});
