/*
 * Drives the guard through real navigations and checks at which address the router ends up.
 * `FormPage` passes the question on to a shared mock, so that each test can choose the answer,
 * while `OtherPage` has no `canLeave` and is left without a question.
 */
import { Component } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { Router } from '@/core/singletons';
import { usePages } from '@/testing/pages';
import { CanLeaveGuard } from './can-leave';

const canLeave = vi.fn<() => Promise<boolean>>();

@Component({ template: '' })
class FormPage {
  readonly canLeave = canLeave;
}

@Component({ template: '' })
class OtherPage {}

beforeEach(async () => {
  canLeave.mockReset();
  usePages([
    { path: 'form', component: FormPage, canDeactivate: [CanLeaveGuard] },
    { path: 'other', component: OtherPage, canDeactivate: [CanLeaveGuard] },
    { path: 'tab', canActivate: [() => Router.parseUrl('/other')], children: [] },
  ]);
  await Router.navigateByUrl('/form');
});

it.each<[string, () => Promise<boolean>, string]>([
  ['a page with nothing to lose', async () => true, '/other'],
  ['a page that the user wants to stay on', async () => false, '/form'],
  ['a page whose question was dismissed', () => Promise.reject(new Error()), '/form'],
])('asks %s', async (_, answer, address) => {
  canLeave.mockImplementation(answer);
  await Router.navigateByUrl('/other');
  expect(Router.url).toBe(address);
});

it('asks once, wherever the new page leads, and again the next time', async () => {
  // Opening /tab redirects to /other, so the form is left in two navigations. A second question
  // would get the "no" and keep the user on /form. After the return, that "no" does count.
  canLeave.mockResolvedValueOnce(true).mockResolvedValue(false);
  await Router.navigateByUrl('/tab');
  expect(Router.url).toBe('/other');
  await Router.navigateByUrl('/form');
  await Router.navigateByUrl('/tab');
  expect(Router.url).toBe('/form');
});

it('lets go of what was never shown', async () => {
  expect(await new CanLeaveGuard().canDeactivate(null)).toBe(true);
});
