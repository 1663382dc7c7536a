import { getEditionConfig } from '@/core/support/edition';
import { saveToServer } from '@/workspace/cloud/saveToServer';
import { saveAsFile } from './exportModels';

/**
 * Saves any open model where this edition keeps its models: on the server, or in a file. False when the user cancels
 * or it fails.
 */
export const saveModel = (key: string): Promise<boolean> =>
  getEditionConfig().isStandalone ? saveAsFile(key) : saveToServer(key);
