import { Component, NgModule, ViewEncapsulation } from '@angular/core';
import { required } from '@/core/features/question/classes/display/parse-error';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQtypeDragComponent } from '../../classes/drag-component';
import { AddonQtypeDdmatchQuestion } from '../ddmatch-question';
import type { AddonQtypeDdmatchQuestionData } from '../types';

const PARSE_ERROR = 'Aborting because of an error parsing question.';

/** Stems with a place for an item each, and the items below. */
@Component({
  selector: 'addon-ddmatch-ddmatch',
  templateUrl: './ddmatch.html',
  styleUrl: './ddmatch.scss',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonQtypeDdmatchComponent extends AddonQtypeDragComponent<AddonQtypeDdmatchQuestionData> {
  constructor() {
    super('AddonQtypeDdmatchComponent');
  }

  override init(): void {
    this.read((question, element) => {
      CoreQuestionHelper.replaceCorrectnessClasses(element);
      CoreQuestionHelper.replaceFeedbackClasses(element);
      // told by the fields, as the marks for right and wrong may be missing in a review
      question.readOnly = !element.querySelector('.divanswer select:not(:disabled)');
      CoreQuestionHelper.treatCorrectnessIcons(element);
      question.answers = required(element.querySelector('.matchorigin'), PARSE_ERROR).outerHTML;

      const rows = Array.from(
        element.querySelectorAll('div.divanswer table.answer tr'),
        (row) => `<div class="question-container">${row.innerHTML}</div>`,
      );
      question.text = required(element.querySelector('.qtext'), PARSE_ERROR).innerHTML + rows.join('');
      question.loaded = false;
      // the items to choose from are not shown then, so nothing has to wait for them
      this.answersAreRendered = question.readOnly;
    }, this.parseHtml());
  }

  protected start(): void {
    const question = this.question!;
    new AddonQtypeDdmatchQuestion(this.hostElement, question, !!question.readOnly);
    this.treatIcons();
    question.loaded = true;
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdmatchComponent],
})
export class AddonQtypeDdmatchComponentsModule {}
