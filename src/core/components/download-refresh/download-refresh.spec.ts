/*
 * Renders the download control once for each state in the table, inside a row that listens for
 * clicks too. Each case checks the control's label, then clicks it and compares what reaches the
 * action and what reaches the row.
 */
import { expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { showTemplate } from '@/testing/templates';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADABLE, NOT_DOWNLOADED, OUTDATED } = CoreConstants;

// Each case holds the state, the expected label and the expected action value. An undefined label
// means that no control is shown, and an undefined value that a click emits nothing.
test.each([
  [{ status: NOT_DOWNLOADED }, 'Download', false],
  [{ status: OUTDATED }, 'Refresh', true],
  [{ status: DOWNLOADED, trusted: false }, 'Refresh', true],
  [{ status: DOWNLOADED }, 'Downloaded', undefined],
  [{ status: DOWNLOADING }, 'Downloading', undefined],
  [{ status: NOT_DOWNLOADABLE }, undefined, undefined],
  [{ status: DOWNLOADED, enabled: false }, undefined, undefined],
  [{ status: DOWNLOADED, enabled: false, loading: true }, 'Loading', undefined],
])('%j', async (state, label, refresh) => {
  class File {
    /**
     * The case comes last, so it overrides these defaults.
     */
    readonly state = { enabled: true, loading: false, trusted: true, ...state };
    action = vi.fn();
    rowClicked = vi.fn();
  }
  const { nativeElement, componentInstance } = showTemplate(
    `
    <div (click)="rowClicked()"><core-download-refresh
      [status]="state.status" [enabled]="state.enabled" [loading]="state.loading" [canTrustDownload]="state.trusted" (action)="action($event)"
    ></core-download-refresh></div>
  `,
    File,
  );
  const control = (nativeElement as HTMLElement).querySelector<HTMLElement>('core-download-refresh > *');
  expect(control?.getAttribute('aria-label') ?? undefined).toBe(label);

  control?.click();
  expect(componentInstance.action.mock.calls).toEqual(refresh === undefined ? [] : [[refresh]]);
  // A button keeps its click from the row, while a mere status lets it through. Without a control,
  // nothing is clicked at all.
  expect(componentInstance.rowClicked).toHaveBeenCalledTimes(control && refresh === undefined ? 1 : 0);
});
