/*
 * Checks that a question component which can't show its question emits onAbort once, and not at
 * all if it was destroyed in the meantime. The question has empty HTML and an unknown behaviour.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreQuestionComponentsModule } from '../components.module';
import { CoreQuestionComponent } from './question';

test.each([
  [true, 0],
  [false, 1],
])("a question that can't be shown says so, but not to who has left: %s", async (hasLeft, calls) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  TestBed.configureTestingModule({ imports: [CoreQuestionComponentsModule] });
  await useLoggedInSite();
  const fixture = TestBed.createComponent(CoreQuestionComponent);
  const { componentInstance: component } = fixture;
  const abort = vi.fn();
  component.onAbort.subscribe(abort);
  Object.assign(component, {
    question: { type: 'shortanswer', slot: 1, html: '' } as CoreQuestionRecord,
    preferredBehaviour: 'unheardof',
  });
  fixture.detectChanges();
  // Destroying happens while the preparation started by detectChanges is still waiting, so the
  // component finds itself destroyed before it could abort.
  if (hasLeft) fixture.destroy();
  await component.ready();
  expect(abort).toHaveBeenCalledTimes(calls);
});
