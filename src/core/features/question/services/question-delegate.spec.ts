/*
 * Checks that a handler registered after a first, fruitless request for a component is found by
 * the next request, once the event for loaded site plugins has been triggered.
 */
import { expect, it } from 'vitest';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreQuestionDelegate } from './question-delegate';

it('shows questions of a type as soon as a plugin for it is there', async () => {
  const { site } = await useLoggedInSite('student');
  class Slider {}
  const getComponent = () => CoreQuestionDelegate.getComponentForQuestion({ slot: 1, type: 'slider', html: '' });
  expect(await getComponent()).toBeUndefined();

  CoreQuestionDelegate.registerHandler({
    name: 'slider',
    type: 'qtype_slider',
    isEnabled: () => Promise.resolve(true),
    // Takes no parameters, so the delegate goes through its branch for shared components.
    getComponent: () => Slider,
  });
  CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, site.getId());
  expect(await getComponent()).toBe(Slider);
});
