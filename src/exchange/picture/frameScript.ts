/*
 * Hands `drawPart` to `answerRequests` as the function that answers requests with pictures.
 */
import { answerRequests } from './answerRequests';
import { drawPart } from './drawSvg';

answerRequests(drawPart);
