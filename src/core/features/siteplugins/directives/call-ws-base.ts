import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreLogger } from '@/core/singletons/logger';
import { addFormData } from '../classes/form-data';
import { CoreSitePluginsPluginContentComponent } from '../components/plugin-content/plugin-content';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsUseOtherData } from '../types';

/** Base of what calls a web service out of a template. When the content around is read again, so is the answer. */
@Directive()
export abstract class CoreSitePluginsCallWSBaseDirective implements OnInit {
  /** Of the web-service function. */
  @Input() name = '';
  @Input() params?: CoreSitePluginsArgs;
  @Input() preSets?: CoreSiteWSPreSets;
  /** Names of other data of the content to add to the parameters; with any other value, all. */
  @Input() useOtherDataForWS?: CoreSitePluginsUseOtherData;
  /** Name of a form whose fields are added as well. */
  @Input() form?: string;
  /** With the answer. */
  @Output() readonly onSuccess = new EventEmitter<unknown>();
  @Output() readonly onError = new EventEmitter<unknown>();
  /** After either. */
  @Output() readonly onDone = new EventEmitter<void>();

  protected readonly parentContent = inject(CoreSitePluginsPluginContentComponent, { optional: true });
  protected readonly logger = CoreLogger.getInstance('CoreSitePluginsCallWS');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    this.parentContent?.invalidateObservable
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(() => void this.invalidate());
  }

  /** What a directive does with the answer. */
  protected abstract wsCallSuccess(result: unknown): void | Promise<void>;

  protected async callWS(): Promise<void> {
    try {
      const result = await CoreSitePlugins.callWS(this.name, this.getParamsForWS(), { ...this.preSets });
      this.onSuccess.emit(result);
      void this.wsCallSuccess(result);
    } catch (error) {
      this.onError.emit(error);
      this.logger.error(`Error calling WS ${this.name}`, error);
      throw error;
    } finally {
      this.onDone.emit();
    }
  }

  protected getParamsForWS(): CoreSitePluginsArgs {
    const { params = {}, parentContent, useOtherDataForWS, form } = this;
    const args = parentContent
      ? CoreSitePlugins.loadOtherDataInArgs(params, parentContent.otherData, useOtherDataForWS)
      : params;
    return addFormData(args, form, this.element);
  }

  /** Has the site asked the next time. */
  protected async invalidate(): Promise<void> {
    try {
      await CoreSitePlugins.invalidateCallWS(this.name, this.getParamsForWS(), this.preSets);
    } catch (error) {
      this.logger.error('Error invalidating an answer', error); // the next call then gets the stored answer
    }
  }
}
