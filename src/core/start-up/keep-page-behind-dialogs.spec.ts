import { expect, it, vi } from 'vitest';
import { AlertController } from '@/core/singletons';
import { DeviceScreen } from '@/device/screens/screen';
import { usePages } from '@/testing/pages';
import { keepPageBehindDialogs } from './keep-page-behind-dialogs';

it('the way back closes what lies over a page, one after the other, and only then changes the page', async () => {
  usePages([]);
  keepPageBehindDialogs();
  const router = vi.fn();
  window.addEventListener('popstate', router);
  history.pushState(null, '', '#list');
  history.pushState(null, '', '#item');
  const alert = await AlertController.create({ animated: true });
  await alert.present();
  const backButton = vi.fn(() => {
    // the question whether to leave a page changes the history when it closes, so that must be in order before
    expect(location.hash).toBe('#item');
    void alert.dismiss();
  });
  document.addEventListener('backbutton', backButton, { once: true });
  const camera = new DeviceScreen({ title: 'Camera' });

  // who goes back while the dialog is still fading out means the page
  for (const closed of [camera.closed, alert.onWillDismiss()]) {
    history.back();
    await closed;
    await vi.waitFor(() => expect(location.hash).toBe('#item'));
  }
  expect(router).not.toHaveBeenCalled();

  history.back();
  await vi.waitFor(() => expect(router).toHaveBeenCalledOnce());
  expect(location.hash).toBe('#list');
});
