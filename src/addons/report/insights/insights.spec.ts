/*
 * Tests the handler for links to actions on predictions: what it asks, sends, shows and opens, and
 * which links it accepts. Dialogs and the opening of links are replaced by spies, whose last calls
 * tell the outcome, while the request itself goes to the demo site.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSitesProvider } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonReportInsightsActionLinkHandler } from './services/handlers/action-link';

const FORWARD = 'https://school.example/a?b=1';

// The columns are the parameters of the link, the message of the toast, the address opened and the
// message of the error. undefined means that it must not happen, as a spy without calls has no
// last call.
test.each([
  [
    { action: 'useful', predictionid: '12', forwardurl: FORWARD },
    'Thank you. The site knows now: “Useful”.',
    undefined,
    undefined,
  ],
  [{ action: 'viewdetails', predictionid: '12', forwardurl: FORWARD }, undefined, FORWARD, undefined],
  [{ action: 'viewdetails', predictionid: '12' }, 'Success', undefined, undefined],
  [{ action: 'useful', predictionid: '77', forwardurl: FORWARD }, undefined, undefined, 'There is no prediction 77.'],
])('carries out %j', async (params, thanks, opened, refusal) => {
  const { demoSite, site } = await useLoggedInSite('teacher');
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  const siteId = site.getId();
  const toast = vi
    .spyOn(dialogs, 'showToastWithOptions')
    .mockImplementation(async () => document.createElement('ion-toast'));
  const error = vi.spyOn(dialogs, 'showErrorModal').mockResolvedValue(null);
  const visit = vi.spyOn(TestBed.inject(CoreSitesProvider), 'visitLink').mockResolvedValue();
  // The first question is answered with a cancellation. So 'useful' runs once without sending
  // anything, and then again with consent.
  const question = vi.spyOn(dialogs, 'showConfirm').mockRejectedValueOnce(new CoreCanceledError());
  const [{ action }] = AddonReportInsightsActionLinkHandler.getActions([siteId], '', params);
  if (params.action === 'useful') {
    await action(siteId);
    expect(demoSite.received.map(({ name }) => name)).not.toContain('report_insights_action_executed');
    question.mockResolvedValueOnce(undefined);
  }
  await action(siteId);

  // This holds for the refused prediction 77 as well: the request must have reached the site.
  expect(demoSite.received.at(-1)?.params).toEqual({ actionname: params.action, predictionids: [params.predictionid] });
  expect([
    toast.mock.lastCall?.[0].message,
    visit.mock.lastCall,
    (error.mock.lastCall?.[0] as Error | undefined)?.message,
  ]).toEqual([thanks, opened && [opened, { siteId }], refusal]);
});

test('takes complete links only, on sites that want to know', async () => {
  const { demoSite, site } = await useLoggedInSite('teacher');
  const params = { action: 'useful', predictionid: '1' };
  const isEnabled = (given: Record<string, string>): Promise<boolean> =>
    AddonReportInsightsActionLinkHandler.isEnabled(site.getId(), '', given);
  // A link without forwardurl is complete, as the first case shows; the action and the prediction
  // are both needed.
  expect([
    await isEnabled(params),
    await isEnabled({ action: 'useful' }),
    await isEnabled({ predictionid: '1' }),
  ]).toEqual([true, false, false]);
  demoSite.missingFunctions.add('report_insights_action_executed');
  // The info is fetched anew so that the site object learns of the missing function.
  site.setInfo(await site.fetchSiteInfo());
  expect(await isEnabled(params)).toBe(false);
});
