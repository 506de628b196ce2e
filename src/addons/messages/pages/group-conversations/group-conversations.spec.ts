import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CoreNavigator } from '@/core/services/navigator';
import { useMessagePages } from '../../testing';

test('a conversation is only marked in the list while it is open', async () => {
  onTestFinished(() => page.viewport(412, 839));
  await page.viewport(1024, 768);
  const { app } = await useMessagePages('teacher');
  const marked = (): number => app.querySelectorAll('[aria-current=page]').length;

  await CoreNavigator.navigate('/main/messages/group-conversations/discussion/6');
  await vi.waitFor(() => expect(marked()).toBe(1));
  await CoreNavigator.navigate('/main/messages/group-conversations');
  await vi.waitFor(() => expect(marked()).toBe(0));
});
