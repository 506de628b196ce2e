/*
 * Cuts the site's HTML of a question into a text with gaps and a list of words, and then makes the
 * words movable. The reading in init leaves both pieces on the question and the ids of the answer
 * fields in inputIds; start hands these ids to the object that moves the words, so it has to run
 * after init.
 */
import { Component, NgModule, ViewEncapsulation } from '@angular/core';
import { required } from '@/core/features/question/classes/display/parse-error';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDragComponent } from '../../classes/drag-component';
import { AddonQtypeDdwtosQuestion } from '../ddwtos-question';
import type { AddonQtypeDdwtosQuestionData } from '../types';

/** A text with gaps, and the words for them below. */
@Component({
  selector: 'addon-qtype-ddwtos',
  templateUrl: './ddwtos.html',
  styleUrl: './ddwtos.scss',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonQtypeDdwtosComponent extends AddonQtypeDragComponent<AddonQtypeDdwtosQuestionData> {
  private inputIds: string[] = [];
  private questionInstance?: AddonQtypeDdwtosQuestion;

  constructor() {
    super('AddonQtypeDdwtosComponent');
  }

  override init(): void {
    this.read((question, element) => {
      CoreQuestionHelper.replaceCorrectnessClasses(element);
      CoreQuestionHelper.replaceFeedbackClasses(element);
      CoreQuestionHelper.treatCorrectnessIcons(element);
      const answers = required(
        element.querySelector('.answercontainer'),
        'Aborting because of an error parsing question.',
      );
      // Told by the class of the word list, so it is read before that list becomes plain HTML.
      question.readOnly = answers.classList.contains('readonly');
      question.answers = answers.outerHTML;

      // the fields that hold the answer become part of the text, and so of the form
      const inputs = Array.from(
        element.querySelectorAll<HTMLInputElement>('input[type="hidden"]:not([name*=sequencecheck])'),
      );
      const text = element.querySelector('.qtext')!;
      // Fields inside the text are already part of its innerHTML; adding them again would put the
      // same name into the form twice.
      question.text =
        text.innerHTML +
        inputs
          .filter((input) => !text.contains(input))
          .map((input) => input.outerHTML)
          .join('');
      // Each id later becomes a selector, and a field without one would give a bare #, which
      // querySelector rejects with an error.
      this.inputIds = inputs.map(({ id }) => id).filter((id) => id);
      question.loaded = false;
    }, this.initComponent());
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // There is no instance if the component goes away before start has run.
    this.questionInstance?.destroy();
  }

  protected start(): void {
    const question = this.question!;
    this.questionInstance = new AddonQtypeDdwtosQuestion(
      this.hostElement,
      question,
      !!question.readOnly,
      this.inputIds,
    );
    this.treatIcons();
    question.loaded = true;
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdwtosComponent],
})
export class AddonQtypeDdwtosComponentsModule {}
