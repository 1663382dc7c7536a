const PREFIX = 'project_';

/** The key of what the models of a project share, where one model would have its identity. */
export const keyOfProject = (projectNm: string): string => PREFIX + projectNm;

/** The name of the project, if it is such a key. */
export const projectIn = (key: string): string | undefined =>
  key.startsWith(PREFIX) ? key.slice(PREFIX.length) : undefined;
