import {
  Component,
  type ComponentRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  type Type,
  ViewChild,
  ViewContainerRef,
  ViewEncapsulation,
} from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import {
  type AddonModDataPlaceholder,
  PLACEHOLDER_SELECTOR,
  readPlaceholder,
} from '../../classes/templates/placeholders';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import { ADDON_MOD_DATA_COMPONENT } from '../../constants';
import { AddonModDataFieldsDelegate } from '../../services/data-fields-delegate';
import { AddonModDataActionComponent } from '../action/action';
import { AddonModDataAuthorNameComponent } from '../author-name/author-name';
import { AddonModDataFieldPluginComponent } from '../field-plugin/field-plugin';

/** How many components are created at once. This is about as many as fit on a screen. */
const FIRST = 60;

/** A component in the template, and its inputs. */
interface TemplateElement {
  ref: ComponentRef<unknown>;
  placeholder: Partial<AddonModDataPlaceholder>;
}

interface ElementKind {
  component: Type<unknown>;
  inputs: Record<string, unknown>;
}

/**
 * Shows a template with its data. The HTML is treated like other texts of the site, so scripts in it don't run. The
 * components of the app are inserted at the marked places.
 */
@Component({
  selector: 'addon-mod-data-template',
  templateUrl: './template.html',
  styleUrl: './template.scss',
  // the styles must also apply to the HTML that teachers have written
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class AddonModDataTemplateComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) text = '';
  @Input({ required: true }) data!: AddonModDataTemplateData;

  /** Whether a new text is being prepared. */
  @Output() readonly rendering = new EventEmitter<boolean>();

  isRendering = true;
  readonly component = ADDON_MOD_DATA_COMPONENT;

  @ViewChild('elements', { read: ViewContainerRef }) private container!: ViewContainerRef;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private elements: TemplateElement[] = [];
  private additions = 0;
  private observer?: IntersectionObserver;
  private isDestroyed = false;
  private readonly zone = inject(NgZone);

  ngOnChanges({ text }: SimpleChanges): void {
    if (text) this.setRendering(true);
    else this.updateElements();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observer?.disconnect();
  }

  /** Inserts the components into a new text. */
  async addElements(): Promise<void> {
    const addition = ++this.additions;
    const types = new Map(Object.values(this.data.fields).map((field) => [field?.type, field]));
    await CoreUtils.allPromisesIgnoringErrors(
      [...types.values()].map((field) => field && AddonModDataFieldsDelegate.getComponentForField(field)),
    );
    if (addition !== this.additions || this.isDestroyed) return; // a later text has arrived meanwhile

    this.container.clear();
    this.elements = [];
    const places = Array.from(this.host.querySelectorAll(PLACEHOLDER_SELECTOR));
    const first = this.data.form ? places : places.slice(0, FIRST); // in a form, all fields are needed from the start
    this.fillPlaces(first);
    void this.watchPlaces(places.slice(first.length));
    // the components of fields are only there a moment after their places
    await CoreUtils.nextTick();
    this.setRendering(false);
  }

  private fillPlaces(places: Element[]): void {
    for (const place of places) {
      const placeholder = readPlaceholder(place);
      const kind = this.describe(placeholder);
      if (!kind) continue;
      const ref = this.container.createComponent(kind.component);
      setInputs(ref, kind);
      this.listen(ref.instance);
      place.replaceWith(ref.location.nativeElement as HTMLElement);
      this.elements.push({ ref, placeholder });
    }
  }

  /** Inserts the other components when the user scrolls near them, as a page of entries can have hundreds. */
  private async watchPlaces(places: Element[]): Promise<void> {
    this.observer?.disconnect();
    if (!places.length) return;
    const root = await CoreDom.closest<HTMLIonContentElement>(this.host, 'ion-content')?.getScrollElement();
    if (this.isDestroyed || !places[0].isConnected) return; // a later text has arrived meanwhile

    const observer = (this.observer = new IntersectionObserver(
      (entries) => {
        const near = entries.filter(({ isIntersecting }) => isIntersecting).map(({ target }) => target);
        near.forEach((place) => observer.unobserve(place));
        if (near.length) this.zone.run(() => this.fillPlaces(near));
      },
      { root, rootMargin: '200% 0px' },
    ));
    places.forEach((place) => observer.observe(place));
  }

  private updateElements(): void {
    for (const { ref, placeholder } of this.elements) {
      const kind = this.describe(placeholder);
      if (kind) setInputs(ref, kind);
    }
  }

  private describe(placeholder: Partial<AddonModDataPlaceholder>): ElementKind | undefined {
    const {
      database,
      fields,
      entries = {},
      contents = {},
      errors = {},
      form,
      searchFields,
      access,
      title,
      group,
    } = this.data;
    if (placeholder.element === 'field') {
      const { field: id = 0, mode, entry } = placeholder;
      const field = fields[id];
      const isShown = entry !== undefined;
      if (!field || (isShown && !entries[entry])) return undefined;
      const value = isShown ? entries[entry]?.contents[id] : contents[id];
      return {
        component: AddonModDataFieldPluginComponent,
        inputs: { field, mode, value, database, error: errors[id], form, searchFields },
      };
    }
    if (placeholder.element === 'action') {
      const { entry: id = 0, action, mode, offset, sortBy, sortDirection } = placeholder;
      const entry = entries[id];
      if (!entry) return undefined;
      const position = { offset, sortBy, sortDirection };
      return {
        component: AddonModDataActionComponent,
        inputs: { action, entry, mode, database, access, title, group, ...position },
      };
    }
    if (placeholder.element === 'author' && form) {
      return { component: AddonModDataAuthorNameComponent, inputs: { part: placeholder.part, form, searchFields } };
    }
    return undefined;
  }

  private listen(element: unknown): void {
    if (!(element instanceof AddonModDataFieldPluginComponent)) return;
    element.gotoEntry.subscribe((entryId) => this.data.gotoEntry?.(entryId));
    element.onFieldInit.subscribe((content) => this.data.onFieldInit?.(content));
  }

  private setRendering(isRendering: boolean): void {
    this.isRendering = isRendering;
    this.rendering.emit(isRendering);
  }
}

function setInputs(ref: ComponentRef<unknown>, { inputs }: ElementKind): void {
  for (const [name, value] of Object.entries(inputs)) ref.setInput(name, value);
}
