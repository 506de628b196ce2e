/*
 * Lets the user enter search terms and a sort order in a dialog. When it opens, the given search
 * state becomes a form, and the teacher's search template becomes HTML with placeholders for
 * fields and author names. The template data carries that same form, so values entered in the
 * template can be read from it on submit. Submitting builds a new search state from the form and
 * dismisses the dialog with it, while closing dismisses it without data.
 */
import { Component, ElementRef, Input, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormRecord } from '@angular/forms';
import { CoreSites } from '@/core/services/sites';
import { ModalController } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { writePlaceholder } from '../../classes/templates/placeholders';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import { replaceTokens } from '../../classes/templates/tokens';
import { AddonModDataRenderMode, AddonModDataTemplateName } from '../../constants';
import { AddonModDataFieldsDelegate } from '../../services/data-fields-delegate';
import { AddonModDataHelper } from '../../services/data-helper';
import type {
  AddonModDataDatabaseRecord,
  AddonModDataFieldRecord,
  AddonModDataForm,
  AddonModDataSearchItem,
  AddonModDataSearchState,
} from '../../types';

/**
 * These strings are token names in the template, control names in the form and item names in the
 * search state, so the three must stay equal.
 */
const AUTHOR_PARTS = ['firstname', 'lastname'] as const;

/** Dialog for the search terms and the order of the entries. */
@Component({
  selector: 'addon-mod-data-search-modal',
  templateUrl: './search.html',
  styleUrl: './search.scss',
  standalone: false,
})
export class AddonModDataSearchComponent implements OnInit {
  /** The dialog changes this object, and returns it when the user starts the search. */
  @Input({ required: true }) search!: AddonModDataSearchState;
  /** The fields by id. */
  @Input({ required: true }) fields!: Record<number, AddonModDataFieldRecord>;
  @Input({ required: true }) database!: AddonModDataDatabaseRecord;

  searchForm!: AddonModDataForm;
  fieldsArray: AddonModDataFieldRecord[] = [];
  /** HTML of the teacher's template for searching in fields. */
  advancedSearch = '';
  templateData!: AddonModDataTemplateData;

  @ViewChild('searchFormEl') private formElement?: ElementRef<HTMLFormElement>;

  ngOnInit(): void {
    const {
      search: { text, sortBy, sortDirection, advanced },
      fields,
      database,
    } = this;
    this.fieldsArray = Object.values(fields);
    // An empty sort field becomes '0' and an empty direction 'DESC'. Controls for fields and
    // author names are not created here, and a FormRecord allows them to be added later.
    this.searchForm = new FormRecord<FormControl<unknown>>({
      text: new FormControl<unknown>(text),
      sortBy: new FormControl<unknown>(sortBy || '0'),
      sortDirection: new FormControl<unknown>(sortDirection || 'DESC'),
    });
    // Turns the list of terms into a lookup by name, so [{ name: 'firstname', value: 'Ann' }]
    // becomes { firstname: 'Ann' }. If a name occurs twice, the last value wins.
    const searchFields = Object.fromEntries(advanced.map(({ name, value }) => [name, value]));
    this.templateData = { fields, database, form: this.searchForm, searchFields };
    // Needs `fieldsArray`, which is therefore filled first.
    this.advancedSearch = this.fillTemplate();
  }

  async searchEntries(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { search, searchForm, fieldsArray } = this;
    const values = searchForm.getRawValue();
    const author: AddonModDataSearchItem[] = AUTHOR_PARTS.filter((name) => values[name]).map((name) => ({
      name,
      value: values[name],
    }));
    // The copy keeps the properties that are not listed here. Simple and advanced terms exclude
    // each other: an advanced search empties the text, and a simple one empties the list.
    const result: AddonModDataSearchState = {
      ...search,
      searching: true,
      text: search.searchingAdvanced ? '' : String(values['text'] ?? ''),
      sortBy: String(values['sortBy']),
      sortDirection: String(values['sortDirection']),
      advanced: search.searchingAdvanced
        ? [...fieldsArray.flatMap((field) => AddonModDataFieldsDelegate.getFieldSearchData(field, values)), ...author]
        : [],
    };
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, false, CoreSites.getCurrentSiteId());
    await ModalController.dismiss(result);
  }

  async closeModal(): Promise<void> {
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    await ModalController.dismiss();
  }

  private fillTemplate(): string {
    const { database, fieldsArray } = this;
    const mode = AddonModDataRenderMode.SEARCH;
    return replaceTokens(
      AddonModDataHelper.getTemplate(database, AddonModDataTemplateName.SEARCH, fieldsArray),
      fieldsArray,
      {
        field: ({ id }) => writePlaceholder({ element: 'field', field: id, mode }),
        // Other names than the author parts give undefined. Inside a tag an author part gives an
        // empty string, because the markup of a placeholder would break the tag.
        other: (name, isInTag) => {
          const part = AUTHOR_PARTS.find((candidate) => candidate === name);
          return part && (isInTag ? '' : writePlaceholder({ element: 'author', part }));
        },
      },
    );
  }
}
