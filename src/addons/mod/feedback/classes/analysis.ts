import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModFeedbackAnalysis, AddonModFeedbackItem } from '../types';

/** What people have answered to a question. Which of the members are set depends on `templateName`. */
export interface AddonModFeedbackAnalysisItem extends AddonModFeedbackItem {
  /** Position among all questions, answered or not. */
  num: number;
  data: string[];
  templateName?: 'numeric' | 'list' | 'chart';
  average?: number;
  labels?: string[];
  chartData?: number[];
  chartType?: 'doughnut' | 'bar';
}

/** How often a choice was taken, as the site writes it in JSON. */
interface ChoiceCount {
  answertext?: string;
  answercount: number | string;
  /** The part of all answers, from 0 to 1. */
  quotient: number;
  value?: string | number;
  /** What a rated choice adds to the average. */
  avg?: number;
}

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0);

/** The questions that somebody has answered, ready to be shown. */
export function getAnalysisItems({ itemsdata }: AddonModFeedbackAnalysis): AddonModFeedbackAnalysisItem[] {
  return itemsdata
    .map(({ item, data }, index) => ({ ...item, data: data ?? [], num: index + 1 }))
    .filter(({ data }) => data.length)
    .map(parseAnalysisInfo);
}

export function parseAnalysisInfo(item: AddonModFeedbackAnalysisItem): AddonModFeedbackAnalysisItem {
  const { typ, data } = item;
  switch (typ) {
    case 'numeric':
      return { ...item, templateName: 'numeric', average: sum(data.map(Number)) / data.length };
    case 'info': {
      const shown = data.map((text) => CoreTextUtils.parseJSON<{ show?: string }>(text, {}).show ?? '');
      return { ...item, templateName: 'list', data: shown.filter(Boolean) };
    }
    case 'textfield':
    case 'textarea':
      return { ...item, templateName: 'list' };
    case 'multichoice':
    case 'multichoicerated':
      return addChart(item);
    default:
      return item;
  }
}

function addChart(item: AddonModFeedbackAnalysisItem): AddonModFeedbackAnalysisItem {
  const counts = item.data
    .map((text) => CoreTextUtils.parseJSON<ChoiceCount | null>(text, null))
    .filter((count) => count?.answertext) as ChoiceCount[];
  const chartData = counts.map(({ answercount }) => Number(answercount));
  return {
    ...item,
    templateName: 'chart',
    labels: counts.map(({ answertext, quotient, value }) => {
      const percentage = (quotient * 100).toFixed(2);
      const prefix = value === undefined ? '' : `(${value}) `;
      return `${prefix}${answertext}${Number(percentage) > 0 ? ` (${percentage}%)` : ''}`;
    }),
    chartData,
    chartType: !item.presentation.startsWith('c') && chartData.some((count) => count > 0) ? 'doughnut' : 'bar',
    ...(item.typ === 'multichoicerated' && { average: sum(counts.map(({ avg = 0 }) => Number(avg))) }),
  };
}
