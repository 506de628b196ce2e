/*
 * Takes the question apart into the HTML to show and the data to start with, then hands both to an
 * AddonQtypeDdMarkerQuestion that does the moving. init() fills question, dropZones and imgSrc;
 * the base class calls start() later, when text and answers are rendered, and start() relies on
 * those fields. The instance lives as long as the component, which destroys it.
 */
import { Component, NgModule, ViewEncapsulation } from '@angular/core';
import { required } from '@/core/features/question/classes/display/parse-error';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreSharedModule } from '@/core/shared.module';
import type { DropZone } from '@/protocol';
import { AddonQtypeDragComponent } from '../../classes/drag-component';
import { AddonQtypeDdMarkerQuestion } from '../ddmarker-question';
import type { AddonQtypeDdMarkerQuestionData } from '../types';

const PARSE_ERROR = 'Aborting because of an error parsing question.';

/** A picture, and the markers to put on it. */
@Component({
  selector: 'addon-qtype-ddmarker',
  templateUrl: './ddmarker.html',
  styleUrl: './ddmarker.scss',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonQtypeDdMarkerComponent extends AddonQtypeDragComponent<AddonQtypeDdMarkerQuestionData> {
  private dropZones: DropZone[] = [];
  private imgSrc?: string;
  private questionInstance?: AddonQtypeDdMarkerQuestion;

  constructor() {
    super('AddonQtypeDdMarkerComponent');
  }

  override init(): void {
    this.read((question, element) => {
      const area = required(element.querySelector('.ddarea'), PARSE_ERROR);
      const form = required(element.querySelector('.ddform'), PARSE_ERROR);
      // The parts are joined in a fixed order, with the list of wrong parts between picture and
      // form, or nothing there when the site sent none.
      question.ddArea = area.outerHTML + (element.querySelector('.wrongparts')?.outerHTML ?? '') + form.outerHTML;
      // A default that has to come before readStart, which overwrites it only when the site says
      // something about it.
      question.readOnly = false;
      this.readStart(question);
      question.loaded = false;
    }, this.initComponent());
  }

  override ngOnDestroy(): void {
    // Comes first, as it sets destroyed: a start() still looking for the picture then stops before
    // it makes an instance that nobody would destroy.
    super.ngOnDestroy();
    this.questionInstance?.destroy();
  }

  protected async start(): Promise<void> {
    const question = this.question!;
    const image = await this.findPicture();
    if (this.destroyed) return;
    this.questionInstance = new AddonQtypeDdMarkerQuestion(
      this.hostElement,
      question,
      !!question.readOnly,
      this.dropZones,
      image,
    );
    // Waited for so that the base class draws the view after question.loaded has been set.
    await this.questionInstance.ready;
  }

  /** Reads what the site's own script would be started with, in one of two forms. */
  private readStart(question: AddonQtypeDdMarkerQuestionData): void {
    const { initObjects, amdArgs } = question;
    if (initObjects) {
      // This form sets no imgSrc, so the picture already in the question's HTML is used.
      if (initObjects['dropzones']) this.dropZones = initObjects['dropzones'] as DropZone[];
      if (initObjects['readonly'] !== undefined) question.readOnly = !!initObjects['readonly'];
      return;
    }

    // The first argument is skipped, and the picture may be left out: ["q1", "a.png", true, zones]
    // gives imgSrc "a.png" and readOnly true, while ["q1", false, zones] leaves imgSrc unset, as a
    // boolean comes where the picture would be.
    const [, ...args] = amdArgs ?? [];
    if (args.length && typeof args[0] !== 'boolean') this.imgSrc = args.shift() as string;
    const [readOnly, dropZones] = args;
    if (readOnly !== undefined) question.readOnly = !!readOnly;
    // Object.values takes a plain object with numbered keys as well as an array.
    if (dropZones) this.dropZones = Object.values(dropZones);
  }

  /** The picture on the device, or else that of the site. */
  private async findPicture(): Promise<string | undefined> {
    const site = CoreSites.getCurrentSite();
    if (!this.imgSrc || !site?.canDownloadFiles() || !site.isSitePluginFileUrl(this.imgSrc)) return this.imgSrc;
    return CoreFilepool.getSrcByUrl(site.getId(), this.imgSrc, this.component, this.componentId, 0, true, true);
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule],
  declarations: [AddonQtypeDdMarkerComponent],
})
export class AddonQtypeDdMarkerComponentsModule {}
