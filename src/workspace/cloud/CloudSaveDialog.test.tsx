/*
 * Saves a whole project through the dialog and checks which models are listed and which of them
 * are in the answer.
 */
import { expect, test, vi } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import CloudSaveDialog from './CloudSaveDialog';

/**
 * Key and name are the same text, so one word stands for a model in the cases below.
 */
const openIn = (projectNm: string, key: string, openMethod = '신규') =>
  buildModel({ 고객: [] }, [], { key, modelName: key, projectNm, openMethod });

// Two of the four models belong to "차세대". From a model without a project all four are listed, but
// just the two without one are ticked. In the last case "영업" is listed too, yet its `openMethod`
// keeps it unticked.
test.each([
  { projectNm: '', listed: 4, ticked: ['초안', '메모'] },
  { projectNm: '차세대', listed: 2, ticked: ['영업', '초안'] },
  { projectNm: '차세대', openMethod: '공유그룹열기', listed: 2, ticked: ['초안'] },
])('a project saved from a model of "$projectNm" takes no models from others', async (project) => {
  const { projectNm, openMethod, listed, ticked } = project;
  const model = openIn(projectNm, '초안');
  const models = [openIn('차세대', '영업', openMethod), model, openIn('', '메모'), openIn('인사', '조직')];
  const onAnswer = vi.fn();
  const screen = await renderInStore(
    <CloudSaveDialog isOpen model={model} models={models} onAnswer={onAnswer} onClose={() => {}} />,
  );
  await screen.getByText(`프로젝트 전체 (${listed}개)`).click();
  await screen.getByRole('button', { name: '저장', exact: true }).click();
  expect(onAnswer).toHaveBeenCalledWith(expect.objectContaining({ selectedModels: ticked }));
});
