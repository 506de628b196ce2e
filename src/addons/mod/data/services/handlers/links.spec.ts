import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { databasesOf } from '../../../../../../demo-site/databases/databases';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModDataOfflineDbSchema } from '../database';
import { AddonModDataApproveLinkHandler } from './approve-link';
import { AddonModDataDeleteLinkHandler } from './delete-link';
import { AddonModDataEditLinkHandler } from './edit-link';
import { AddonModDataShowLinkHandler } from './show-link';

/** Id of the database with recipes in the course "The practice room". */
const DATABASE = 10201;
const PAGE = 'mod_data/90/9201';

const handlers = () => ({
  approve: AddonModDataApproveLinkHandler,
  delete: AddonModDataDeleteLinkHandler,
  show: AddonModDataShowLinkHandler,
  edit: AddonModDataEditLinkHandler,
});
const paramsOf = (url: string): CoreContentLinksParams => CoreUrlUtils.extractUrlParams(url) as CoreContentLinksParams;

test.each<[string, string[]]>([
  ['view.php?d=3&approve=12', ['approve']],
  ['view.php?d=3&disapprove=12', ['approve']],
  ['view.php?d=3&delete=12', ['delete']],
  ['view.php?d=3&rid=7', ['show']],
  ['view.php?d=3&mode=single&page=4', ['show']],
  ['view.php?d=3&mode=list&page=4', []],
  ['edit.php?d=3', ['edit']],
  ['view.php?id=3', []],
])('%s is for %j', async (page, names) => {
  await useLoggedInSite();
  const url = `https://demo.example/mod/data/${page}`;
  const params = paramsOf(url);
  const found = Object.entries(handlers()).filter(
    ([, handler]) => handler.handles(url) && handler.isEnabled('', url, params),
  );
  expect(found.map(([name]) => name)).toEqual(names);
});

test.each<[string, string, object]>([
  ['view.php?rid=7&group=0', `${PAGE}/7`, {}],
  ['view.php?mode=single&page=4&group=5', `${PAGE}/0`, { offset: 4, group: 5 }],
  ['edit.php?rid=7', `${PAGE}/edit/7`, {}],
  ['edit.php?', `${PAGE}/edit`, {}],
])('%s opens %s', async (page, path, params) => {
  const { site } = await useLoggedInSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const url = `https://demo.example/mod/data/${page}&d=${DATABASE}`;
  const handler = page.startsWith('edit') ? AddonModDataEditLinkHandler : AddonModDataShowLinkHandler;
  await handler.getActions([site.getId()], url, paramsOf(url))[0].action(site.getId());
  expect(navigate.mock.calls).toEqual([
    [path, { siteId: site.getId(), params: { title: 'Recipes &amp; tricks for the class', ...params } }],
  ]);
});

test('a link takes an approval back only if the user agrees', async () => {
  const { demoSite, site } = await useLoggedInSite('teacher', { schemas: [AddonModDataOfflineDbSchema] });
  const entry = databasesOf(demoSite).entries.find(({ dataid, approved }) => dataid === DATABASE && approved)!;
  const [{ action }] = AddonModDataApproveLinkHandler.getActions([], '', {
    d: String(DATABASE),
    disapprove: String(entry.id),
  });
  const confirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
    .mockRejectedValueOnce(new CoreCanceledError(''));
  await action(site.getId());
  expect(entry.approved).toBe(true);
  confirm.mockResolvedValueOnce(undefined as never);
  await action(site.getId());
  expect(entry.approved).toBe(false);
});
