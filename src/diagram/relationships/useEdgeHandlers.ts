/*
 * Listens for bus events that concern lines and keys and hands each to the command that carries it
 * out. Some go to a ready-made command, others give runKeyChange a function that works out the
 * change from a model.
 */
import { useEffect } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { followKeySymbol, setIdentifying, setNullable } from '@/model/relationships/relationshipOptions';
import { askToMerge, followIdentifierNotices, runKeyChange } from './keyQuestions';
import {
  addRequestedLine,
  changeRequestedLine,
  confirmEdge,
  deleteRequestedLine,
  handleFkIdentifierChanged,
  restoreEdge,
  unconfirmEdge,
} from './relationshipCommands';

/** Keeps lines and keys in step with whatever other screens change or ask. Mounted once, by the diagram. */
export function useEdgeHandlers(): void {
  // The empty list keeps this to one run per mount; whatever followIdentifierNotices returns
  // serves React as the clean-up.
  useEffect(followIdentifierNotices, []);

  useEvent('EDGE_CONFIRM', ({ edgeId }) => confirmEdge(edgeId));
  useEvent('EDGE_UNCONFIRM', ({ edgeId }) => unconfirmEdge(edgeId));
  useEvent('EDGE_RESTORE', ({ edgeId }) => restoreEdge(edgeId));
  // The change is built on the model that runKeyChange hands in; of the edge in the event only the
  // id is used.
  useEvent('RELTYPE_UPDATE', ({ edge, isIdenRel }) =>
    runKeyChange((model) => setIdentifying(model, edge.id, isIdenRel)),
  );
  useEvent('NULLCHECK_UPDATE', ({ edge, nullCheck }) =>
    runKeyChange((model) => setNullable(model, edge.id, nullCheck)),
  );
  useEvent('ATTR_SYMBOL_CHANGE', (change) => runKeyChange((model) => followKeySymbol(model, change)));
  useEvent('FK-IDENTIFIER-CHANGED', handleFkIdentifierChanged);
  useEvent('ATTR_MERGE_CONFIRM', askToMerge);

  useEvent('RELATIONSHIP-ADD', (request) => addRequestedLine(request, true));
  useEvent('RELATIONSHIP-ADD-UNCONFIRMED', (request) => addRequestedLine(request, false));
  useEvent('RELATIONSHIP-DELETE', deleteRequestedLine);
  useEvent('RELATIONSHIP-UPDATE', changeRequestedLine);
}
