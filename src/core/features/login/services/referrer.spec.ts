/*
 * Checks how the install link is read: which part of it comes back, and that a stored flag ends
 * later reads even after a failure. A fake plugin replaces the one of the device, while the flag
 * goes through the real configuration, so its database has to be initialized before each test.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { KESTRO_APP } from '@/device';
import { useDatabases } from '@/testing/databases';
import { CoreReferrer } from './referrer';

const getReferrer = vi.fn();

beforeEach(async () => {
  await useDatabases();
  TestBed.overrideProvider(KESTRO_APP, { useValue: { installReferrer: { getReferrer } } });
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase()]);
});

it.each([
  ['a=1&siteurl=https%3A%2F%2Fs.example&b=2', 'https%3A%2F%2Fs.example'],
  ['siteurl=&b=2', undefined],
  [undefined, undefined],
])('reads the site from %s, once', async (referrer, site) => {
  getReferrer.mockResolvedValue({ referrer });
  // The address stays percent-encoded, and ends before "&b=2".
  expect(await CoreReferrer.consumeInstallReferrerUrl()).toBe(site);
  expect(await CoreReferrer.consumeInstallReferrerUrl()).toBeUndefined();
});

it("doesn't try again after a failure", async () => {
  getReferrer.mockRejectedValue(new Error('No store'));
  expect(await CoreReferrer.consumeInstallReferrerUrl()).toBeUndefined();
  expect(await CoreConfig.get('install_referrer_consumed')).toBe(1);
});
