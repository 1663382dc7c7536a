import type { CloudModelSummary } from '@/account/client/cloudModels';
import { groupBy } from '@/model/records/groupBy';

export const DELETED = '999';

/** How much of a project is on show. */
export type GroupView = 'collapsed' | 'expanded' | 'favorites-only';

export interface CloudModelGroup {
  /** Empty for the models without one. */
  project: string;
  models: CloudModelSummary[];
}

export interface Favorites {
  models: ReadonlySet<string>;
  projects: ReadonlySet<string>;
}

export interface ModelFilter {
  text: string;
  hasDeleted: boolean;
}

const byText = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

/** The models that fit `filter`: favourites first, then the newest; those without a project, then favourite projects. */
export function groupCloudModels(
  models: CloudModelSummary[],
  { text, hasDeleted }: ModelFilter,
  favorites: Favorites,
): CloudModelGroup[] {
  const wanted = text.toLowerCase();
  const visible = models
    .filter(
      ({ modelNm, modelDc, projectNm, mdlrmdlScd }) =>
        (hasDeleted || mdlrmdlScd !== DELETED) &&
        [modelNm, modelDc, projectNm].some((name) => name.toLowerCase().includes(wanted)),
    )
    .sort(
      (a, b) =>
        Number(favorites.models.has(b.mdlrmdlId)) - Number(favorites.models.has(a.mdlrmdlId)) ||
        byText(b.mdlrmdlId, a.mdlrmdlId),
    );
  const rank = ({ project }: CloudModelGroup) => (project ? (favorites.projects.has(project) ? 1 : 2) : 0);
  return Array.from(
    groupBy(visible, ({ projectNm }) => projectNm),
    ([project, members]) => ({ project, models: members }),
  ).sort((a, b) => rank(a) - rank(b) || a.project.localeCompare(b.project, 'ko'));
}

/** The models of a group that are on show. */
export const rowsOf = ({ models }: CloudModelGroup, view: GroupView, favorites: Favorites) => {
  if (view === 'collapsed') return [];
  return view === 'expanded' ? models : models.filter(({ mdlrmdlId }) => favorites.models.has(mdlrmdlId));
};

/** How each project is shown at first: its favourites, or nothing. */
export const firstViews = (models: CloudModelSummary[], favorites: Favorites): Map<string, GroupView> =>
  new Map(
    models
      .filter(({ mdlrmdlId }) => favorites.models.has(mdlrmdlId))
      .map(({ projectNm }) => [projectNm, 'favorites-only']),
  );
