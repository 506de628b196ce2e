/*
 * Tests the grading strategies through the delegate and the helper, on workshops that are set up
 * anew before each test. The table test goes full circle for each strategy: it reads the form, is
 * refused while nothing is chosen, then chooses, sends and reads the same values back. The other
 * tests use a hand-made form to check which criteria count, and look at a strategy that is unknown
 * or switched off.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { AddonWorkshopAssessmentStrategyDelegate as Delegate } from '../services/assessment-strategy-delegate';
import { AddonModWorkshop } from '../services/workshop';
import { AddonModWorkshopHelper } from '../services/workshop-helper';
import { PRACTICE, useWorkshops, Workshops } from '../testing';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopSelectedValue,
  AddonModWorkshopWorkshop,
} from '../types';

const form = (count: number, fields: object[], current: object[] = []): AddonModWorkshopAssessmentForm =>
  ({
    dimenssionscount: count,
    descriptionfiles: [],
    dimensionsinfo: [],
    options: {},
    fields,
    current,
  }) as unknown as AddonModWorkshopAssessmentForm;

describe('ways of grading', () => {
  let workshop: AddonModWorkshopWorkshop, assessment: AddonModWorkshopAssessment;
  beforeEach(() => useWorkshops());

  async function open(cmId: number): Promise<AddonModWorkshopSelectedValue[]> {
    // Assessments are asked from the network, so that reading after an update shows what the site
    // holds and not a cached answer.
    const options = { cmId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    workshop = await AddonModWorkshop.getWorkshop(PRACTICE, cmId);
    [assessment] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id, options);
    return Delegate.getOriginalValues(workshop.strategy!, assessment.form!, workshop.id);
  }

  // Each entry holds the strategy, its course module, what is chosen for every criterion, and the
  // member that must be filled in.
  it.each<[string, number, AddonModWorkshopSelectedValue, string]>([
    ['accumulative', Workshops.POINTS, { grade: 3, peercomment: 'Good' }, 'grade'],
    ['comments', Workshops.COMMENTS, { peercomment: 'Good' }, 'peercomment'],
    ['numerrors', Workshops.YES_NO, { grade: -1, peercomment: '' }, 'grade'],
    ['rubric', Workshops.RUBRIC, {}, 'chosenlevelid'],
  ])('%s: what is chosen reaches the site, and comes back', async (strategy, cmId, choice, needed) => {
    const before = await open(cmId);
    const { fields } = assessment.form!;
    expect([workshop.strategy, await Delegate.getComponentForPlugin(strategy)]).toEqual([
      strategy,
      expect.any(Function),
    ]);
    // The rejection is a plain record with one message per criterion, keyed like `grade_0`, so it
    // is compared as a whole.
    await expect(Delegate.prepareAssessmentData(strategy, before, assessment.form!)).rejects.toEqual(
      Object.fromEntries(before.map((_, index) => [`${needed}_${index}`, expect.stringMatching(/^Please/)])),
    );

    // Level ids are known only once the form is read, so the rubric choice can't stand in the
    // table; the second level of each criterion is taken.
    const chosen = before.map((value, index) => ({
      ...value,
      ...choice,
      ...(strategy === 'rubric' && { chosenlevelid: fields[index].fields![1].levelid }),
    }));
    expect([
      Delegate.hasDataChanged(strategy, before, chosen),
      Delegate.hasDataChanged(strategy, chosen, chosen),
    ]).toEqual([true, false]);
    await AddonModWorkshop.updateAssessmentOnline(
      assessment.id,
      await AddonModWorkshopHelper.prepareAssessmentData(workshop, chosen, '<p>Well</p>', assessment.form!, 1),
    );
    expect(await open(cmId)).toEqual(chosen);
  });

  it('asks for a comment on each aspect that counts, and sends nothing else', async () => {
    // Four aspects of which three count, and saved entries for just the first two.
    const four = form(
      3,
      [1, 2, 3, 4].map((number) => ({ number, dimensionid: String(number) })),
      [{ gradeid: '5' }, { gradeid: 'none' }],
    );
    await Delegate.getOriginalValues('comments', four, 1);
    // The second and fourth comments are empty, but only `peercomment_1` is reported: index 3 lies
    // beyond the count of 3.
    const values = ['a', '', 'c', ''].map((peercomment) => ({ peercomment }));
    await expect(Delegate.prepareAssessmentData('comments', values, four)).rejects.toEqual({
      peercomment_1: 'Please fill this in.',
    });
    values[1].peercomment = 'b';
    // Ids are parsed as whole numbers: '5' gives 5, while 'none' and an absent id give 0.
    expect(await Delegate.prepareAssessmentData('comments', values, four)).toEqual({
      peercomment__idx_0: 'a',
      gradeid__idx_0: 5,
      dimensionid__idx_0: 1,
      peercomment__idx_1: 'b',
      gradeid__idx_1: 0,
      dimensionid__idx_1: 2,
      peercomment__idx_2: 'c',
      gradeid__idx_2: 0,
      dimensionid__idx_2: 3,
    });
  });

  it('are unknown, or switched off by the site', async () => {
    await open(Workshops.UNKNOWN);
    expect([
      workshop.strategy,
      Delegate.isPluginSupported('stars'),
      Delegate.isPluginSupported('rubric'),
      Delegate.getHandlerName('rubric'),
    ]).toEqual(['stars', false, true, 'AddonModWorkshopAssessmentStrategyRubric']);
    const site = CoreSites.getRequiredCurrentSite();
    // The name of a disabled feature is the delegate's prefix, an underscore and the handler's
    // name.
    site.setConfig({
      ...site.getStoredConfig(),
      tool_mobile_disabledfeatures: 'AddonWorkshopAssessmentStrategyDelegate_AddonModWorkshopAssessmentStrategyRubric',
    });
    expect(Delegate.isFeatureDisabled({ name: 'AddonModWorkshopAssessmentStrategyRubric' } as never, site)).toBe(true);
  });
});
