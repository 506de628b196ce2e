import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSitesProvider } from '@/core/services/sites';
import { showTemplate } from '@/testing/templates';

const SITE = 'https://school.example';
const QUIZ = `${SITE}/theme/image.php/boost/mod_quiz/1/monologo`;

function show(version: string, inputs: string): { host: HTMLElement; image: HTMLImageElement } {
  const isSince = (release: string | string[]): boolean =>
    Array.isArray(release)
      ? // all releases in this test are at least 4.1
        version >= release[1]
      : version >= release;
  const site = { getURL: () => SITE, getId: () => 'site', isVersionGreaterEqualThan: isSince } as object as CoreSite;
  vi.spyOn(TestBed.inject(CoreSitesProvider), 'getCurrentSite').mockReturnValue(site);
  const host = (
    showTemplate(`<core-mod-icon ${inputs}></core-mod-icon>`).nativeElement as HTMLElement
  ).querySelector<HTMLElement>('core-mod-icon')!;
  return { host, image: host.querySelector('img')! };
}

test.each([
  ['3.11', `modicon="${QUIZ}"`, false],
  ['4.1.2', `modicon="${QUIZ}"`, true],
  ['4.1.3', `modicon="${QUIZ}"`, false],
  ['4.1.3', `modicon="${QUIZ}?filtericon=1"`, true],
  ['4.1.3', 'modicon="https://elsewhere.example/icon.svg"', false],
  ['4.1.3', '', true],
])('release %s, %s: turned white is %s', (version, icon, isWhite) => {
  expect(show(version, `modname="quiz" purpose="assessment" ${icon}`).image.classList.contains('no-filter')).toBe(
    !isWhite,
  );
});

test('reads the type from the icon', () => {
  const { image } = show('4.1', `modicon="${SITE}/theme/image.php?component=mod_forum"`);
  expect(image.alt).toBe('Forum');
});

test.each([
  ['3.11', 'quiz', 'assets/img/mod_legacy/quiz.svg'],
  ['4.1', 'attendance', 'assets/img/mod/external-tool.svg'],
])('release %s: an icon of "%s" that cannot be loaded', (version, type, src) => {
  const { host, image } = show(
    version,
    `modname="${type}" modicon="https://elsewhere.example/icon.svg" [showAlt]="false"`,
  );
  expect([image.alt, image.getAttribute('role')]).toEqual(['', 'presentation']);
  image.dispatchEvent(new Event('error'));
  expect(host.querySelector('img')!.getAttribute('src')).toBe(src);
});
