import type { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';

/**
 * Opens a conversation beside a list, or on top of it where the screen is small.
 *
 * @param listPath Path of the list's page, as "/messages/contacts".
 * @param target The conversation, or the person when there is none.
 */
export async function openDiscussion(
  listPath: string,
  { conversationId, userId }: { conversationId?: number | null; userId?: number },
  splitView?: CoreSplitViewComponent,
): Promise<void> {
  const path = conversationId ? `discussion/${conversationId}` : `discussion/user/${userId}`;
  const reset = CoreScreen.isTablet && !!splitView && !splitView.isNested;
  await CoreNavigator.navigate(CoreNavigator.getRelativePathToParent(listPath) + path, { reset });
}
