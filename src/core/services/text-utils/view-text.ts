import type { ModalOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';

export interface CoreTextViewerOptions {
  displayCopyButton?: boolean;
  modalOptions?: Partial<ModalOptions>;
  component?: string;
  componentId?: string | number;
  /** Whether the site's filters are applied. Needs the context of the text. */
  filter?: boolean;
  contextLevel?: string;
  instanceId?: number;
  courseId?: number;
}

/** Shows a long text in a modal, and waits until it is closed. */
export async function viewText(title: string, content: string, options: CoreTextViewerOptions = {}): Promise<void> {
  if (!content) return;

  const { CoreViewerTextComponent } = await import('@/core/features/viewer/components/components.module');
  const { modalOptions, ...props } = options;
  await CoreDomUtils.openModal({
    component: CoreViewerTextComponent,
    componentProps: { title, content, ...props },
    ...modalOptions,
  });
}
