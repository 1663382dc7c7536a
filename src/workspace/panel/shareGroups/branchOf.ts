/** What is open in the tree: a group, or a task of it. */
export const branchOf = (groupId: string, task?: string): string => JSON.stringify([groupId, task]);
