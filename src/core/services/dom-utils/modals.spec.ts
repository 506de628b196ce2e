/*
 * Opens modals, popovers and sheets in the document and checks when they close and what their
 * promises answer. Tests that navigate set up a catch-all route first, and most wait for the
 * overlay to be visible before they act on it. Modals that a test leaves open are removed after
 * it, because later tests search or measure the same document.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreModalComponent } from '@/core/classes/modal-component';
import { CoreDomUtils, CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreModals } from '@/core/services/modals';
import { CoreNavigator } from '@/core/services/navigator';
import { ModalController } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { usePages } from '@/testing/pages';

afterEach(() => document.querySelectorAll('ion-modal').forEach((modal) => modal.remove()));

@Component({ template: 'modal' })
class ModalPage {}

const opened = (): Promise<NodeListOf<Element>> =>
  vi.waitFor(() => {
    // The class marks a modal that is shown, not merely created. As long as there is none, the
    // failure below makes waitFor try again.
    const modals = document.querySelectorAll('ion-modal.show-modal');
    return modals.length ? modals : expect.fail();
  });

describe('modals', () => {
  it('open once for each component, and answer what they close with', async () => {
    const first = CoreDomUtils.openModal({ component: ModalPage });
    // Requested while the first is still open, so it must share that modal: one element appears,
    // and a single dismissal settles both promises.
    const second = CoreDomUtils.openModal({ component: ModalPage });
    expect(await opened()).toHaveLength(1);
    await ModalController.dismiss('chosen');
    expect(await Promise.all([first, second])).toEqual(['chosen', 'chosen']);
    expect(CoreDomUtils.displayedModals.size).toBe(0);
  });

  it('go when the user goes elsewhere, unless they are to stay', async () => {
    usePages([{ path: '**', component: ModalPage }]);
    const closed = vi.fn();
    const modal = CoreDomUtils.openSideModal({ component: ModalPage }).then(closed);
    await opened();
    await CoreNavigator.navigate('/a');
    // Nothing here dismisses the modal, so this wait ends only because the navigation closed it,
    // with undefined as its answer.
    await modal;
    expect(closed).toHaveBeenCalledWith(undefined);

    // the user goes before they are there
    const coming = [CoreDomUtils.openModal, CoreDomUtils.openPopover].map((open) => open({ component: ModalPage }));
    // Comes without waiting for the overlays to show, so closing must also work for those still
    // being opened.
    await CoreNavigator.navigate('/c');
    expect(await Promise.all(coming)).toEqual([undefined, undefined]);

    // Not awaited, as this modal is meant to outlast the navigation. The single call counted below
    // is that of the side modal.
    void CoreDomUtils.openModal({ component: ModalPage, closeOnNavigate: false }).then(closed);
    await opened();
    await CoreNavigator.navigate('/b');
    expect(closed).toHaveBeenCalledOnce();
  });

  it('for a password reject with whatever error they close with', async () => {
    const openModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openModal');
    const answer = { password: 'quince', validated: true };
    const error = new CoreError('Not enrolled');
    // One answer for each call below, in this order: the password data is passed on as the same
    // object, an error becomes the rejection, and undefined counts as cancelling.
    openModal.mockResolvedValueOnce(answer).mockResolvedValueOnce(error).mockResolvedValueOnce(undefined);
    expect(await CoreDomUtils.promptPassword()).toBe(answer);
    await expect(CoreDomUtils.promptPassword()).rejects.toBe(error);
    await expect(CoreDomUtils.promptPassword()).rejects.toBeInstanceOf(CoreCanceledError);
  });
});

@Component({ template: 'sheet', selector: 'test-sheet' })
class SheetComponent extends CoreModalComponent<string> {}

// Both rows close the sheet in the same way. Whether its promise resolves or rejects depends on
// the result being an error.
it.each([
  ['a value', 'sent', 'resolves'],
  ['an error', new CoreError('No'), 'rejects'],
] as const)('a sheet that closes with %s hides the page only meanwhile', async (_, result, outcome) => {
  const app = usePages([{ path: '**', component: ModalPage }]);
  const outlet = (app.nativeElement as HTMLElement).querySelector('ion-router-outlet')!;
  const sheet = CoreModals.openSheet(SheetComponent);
  await vi.waitFor(() => expect(outlet.getAttribute('aria-hidden')).toBe('true'));

  CoreDirectivesRegistry.require(document.querySelector('test-sheet')!, SheetComponent).close(result);
  await expect(sheet)[outcome].toBe(result);
  // Polled, as the sheet's element and the attribute may go a little later than the promise
  // settles.
  await vi.waitFor(() =>
    expect([outlet.hasAttribute('aria-hidden'), document.querySelector('core-sheet-modal')]).toEqual([false, null]),
  );
});

it('knows how high the highest overlay lies', () => {
  expect(CoreModals.getTopOverlayIndex()).toBe(0);
  // An assigned style text becomes the inline style of the element. The middle one has no usable
  // z-index and must not spoil the result, and the expected answer is 1002 although 20003 is the
  // larger number.
  for (const zIndex of ['20003', '', '1002'])
    document.body.append(Object.assign(document.createElement('ion-modal'), { style: `z-index: ${zIndex}` }));
  expect(CoreModals.getTopOverlayIndex()).toBe(1002);
});
