import { expect, it, vi } from 'vitest';
import { AlertController } from '@/core/singletons';
import { usePages } from '@/testing/pages';
import { keepPageBehindDialogs } from './keep-page-behind-dialogs';

it('closes a dialog when the browser goes back, and only then the page behind it', async () => {
  usePages([]);
  keepPageBehindDialogs();
  const router = vi.fn();
  window.addEventListener('popstate', router);
  history.pushState(null, '', '#list');
  history.pushState(null, '', '#item');
  const alert = await AlertController.create({});
  await alert.present();
  document.addEventListener('backbutton', () => void alert.dismiss(), { once: true });

  history.back();
  await alert.onDidDismiss();
  await vi.waitFor(() => expect(location.hash).toBe('#item'));
  expect(router).not.toHaveBeenCalled();

  history.back();
  await vi.waitFor(() => expect(router).toHaveBeenCalledOnce());
  expect(location.hash).toBe('#list');
});
