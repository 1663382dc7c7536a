import { getEditionConfig } from '@/core/support/edition';
import { saveToServer } from '@/workspace/cloud/saveToServer';
import { saveAsFile } from './exportModels';

/**
 * Saves any open model where this edition keeps its models: on the server, or in a file. False when the user cancels
 * or it fails. `beforeNaming`: what to wait for before the model is known by the name of its file.
 */
export const saveModel = (key: string, beforeNaming?: Promise<void>): Promise<boolean> =>
  getEditionConfig().isStandalone ? saveAsFile(key, beforeNaming) : saveToServer(key);
