import { expect, test, vi } from 'vitest';
import { KESTRO_RELEASES } from '@/core/classes/site/versions';
import { CoreSites } from '@/core/services/sites';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

const iconOf = (type: string, end = ''): string =>
  `${CoreSites.getRequiredCurrentSite().getURL()}/theme/image.php/boost/${type}/1/monologo${end}`;

/** Logs in to a site of this release. */
async function useSite(release: string): Promise<void> {
  const demoSite = await useDemoSite();
  const version = KESTRO_RELEASES[release.split('.', 2).join('.')];
  Object.assign(demoSite, { release, version: String(version) });
  await initializeDatabases();
  await logIn(demoSite, 'student');
}

function show(inputs: string): { host: HTMLElement; image: HTMLImageElement } {
  const page = showTemplate(`<core-mod-icon ${inputs}></core-mod-icon>`).nativeElement as HTMLElement;
  return { host: page.querySelector<HTMLElement>('core-mod-icon')!, image: page.querySelector('img')! };
}

test.each<[release: string, icon: () => string, isWhite: boolean]>([
  ['3.11', () => iconOf('mod_quiz'), false],
  ['4.0.7', () => iconOf('mod_quiz'), true],
  ['4.0.8', () => iconOf('mod_quiz'), false],
  ['4.1.2', () => iconOf('mod_quiz'), true],
  ['4.1.3', () => iconOf('mod_quiz'), false],
  ['4.1.3', () => iconOf('mod_quiz', '?filtericon=1'), true],
  ['4.1.3', () => 'https://elsewhere.example/icon.svg', false],
  ['4.1.3', () => '', true],
  ['4.2', () => iconOf('mod_quiz'), false],
])('release %s, %s: turned white is %s', async (release, icon, isWhite) => {
  await useSite(release);
  const { image } = show(`modname="quiz" purpose="assessment" modicon="${icon()}"`);
  expect(image.classList.contains('no-filter')).toBe(!isWhite);
});

test('reads the type from the icon', async () => {
  await useSite('4.1');
  const icon = `${CoreSites.getRequiredCurrentSite().getURL()}/theme/image.php?component=mod_forum`;
  expect(show(`modicon="${icon}"`).image.alt).toBe('Forum');
});

test.each([
  ['3.11', 'quiz', 'assets/img/mod_legacy/quiz.svg'],
  ['4.1', 'attendance', 'assets/img/mod/external-tool.svg'],
])('release %s: an icon of "%s" that cannot be loaded', async (release, type, src) => {
  await useSite(release);
  const { host, image } = show(`modname="${type}" modicon="https://elsewhere.example/icon.svg" [showAlt]="false"`);
  expect([image.alt, image.getAttribute('role')]).toEqual(['', 'presentation']);
  image.dispatchEvent(new Event('error'));
  await vi.waitFor(() => expect(host.querySelector('img')!.getAttribute('src')).toBe(src));
});
