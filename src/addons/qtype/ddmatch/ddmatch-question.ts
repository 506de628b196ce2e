import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { PickAndPlace } from '../classes/pick-and-place';
import type { AddonQtypeDdmatchQuestionData } from './types';

const COPY_CLASSES = 'matchdrag copy';

/** Puts copies of the items into the targets of the stems. A list of the site, which nobody sees, holds each answer. */
export class AddonQtypeDdmatchQuestion {
  private readonly logger = CoreLogger.getInstance('AddonQtypeDdmatchQuestion');

  constructor(
    private readonly container: HTMLElement,
    question: AddonQtypeDdmatchQuestionData,
    readOnly: boolean,
  ) {
    this.logger.debug('Starting question', question.slot);
    container.querySelectorAll('.matchtarget .placeholder').forEach((placeholder) => {
      if (placeholder.nextElementSibling?.className === COPY_CLASSES) placeholder.remove();
    });
    if (readOnly) this.moveIcons();
    else this.letMove();
  }

  private letMove(): void {
    this.showChosenItems();
    this.nameTargets();
    // the items are buttons, which screen readers would otherwise announce as entries of a list
    this.container.querySelectorAll('.matchorigin, .matchtarget').forEach((list) => list.setAttribute('role', 'group'));
    new PickAndPlace(this.container, {
      items: '.matchorigin .matchdrag',
      targets: '.matchtarget li',
      place: (item, target) => this.place(item, target),
    });
  }

  /** What is right or wrong is said inside the targets. */
  private moveIcons(): void {
    this.container.querySelectorAll('.select + .core-correct-icon').forEach((icon) => icon.remove());
    this.container.querySelectorAll('.matchtarget + .core-correct-icon').forEach((icon) => {
      const entry = document.createElement('li');
      entry.className = 'mark';
      icon.previousElementSibling!.append(entry);
      entry.append(icon);
    });
  }

  /** The lists may hold answers of this device that the site's own copies don't show. */
  private showChosenItems(): void {
    for (const list of this.container.querySelectorAll<HTMLElement>('.matchtarget')) {
      const value = list.parentElement?.querySelector('select')?.value;
      if (!value || value === '0') continue;
      const item = this.container.querySelector(`.matchorigin .matchdrag[data-id="${CSS.escape(value)}"]`);
      if (item) list.replaceChildren(this.copy(item));
    }
  }

  private place(item: HTMLElement, target: HTMLElement): void {
    const list = target.closest('.matchtarget');
    const select = list?.parentElement?.querySelector('select');
    if (!list || !select) return;

    const copy = this.copy(item);
    target.replaceWith(copy);
    select.value = item.dataset['id'] ?? '';
    this.playRipple(copy);
  }

  private copy(item: Element): HTMLElement {
    const copy = item.cloneNode(true) as HTMLElement;
    copy.className = COPY_CLASSES;
    copy.removeAttribute('id');
    copy.removeAttribute('aria-pressed');
    return copy;
  }

  private nameTargets(): void {
    this.container.querySelectorAll('.matchtarget .placeholder').forEach((placeholder) => {
      if (!placeholder.textContent.trim())
        placeholder.setAttribute('aria-label', Translate.instant('core.question.emptyplace'));
    });
  }

  /** Shows that something has come, as if it had been touched. */
  private playRipple(copy: HTMLElement): void {
    const ripple = document.createElement('ion-ripple-effect');
    copy.classList.add('ion-activatable', 'ripple-parent');
    copy.append(ripple);
    const { left, top, width, height } = copy.getBoundingClientRect();
    void ripple.componentOnReady?.().then(async () => (await ripple.addRipple(left + width / 2, top + height / 2))());
  }
}
